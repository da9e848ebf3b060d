#include "platform/outline_picture.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

#include <QImage>
#include <QPainter>
#include <QPainterPath>

namespace {

// Where a coordinate of a path lies among the pixels.
struct Scale {
    double factor;                         // pixels for one unit of the box
    double lineOffset;                     // the middle of a line: between two pixels, or within one
    double origin, size;                   // of the path within the box

    double Length(double value) const { return value * size * factor; }
    double operator()(double value) const
    {
        value = value * size + origin;
        const double place = value * factor, fraction = value - std::floor(value);
        if (fraction == 0) return std::round(place);
        return fraction == 0.5 ? std::round(place - lineOffset) + lineOffset : place;
    }
};

class PathReader {
public:
    PathReader(std::string_view text, Scale across, Scale down) : rest(text), scaleX(across), scaleY(down) {}

    QPainterPath Read()
    {
        for (char command = Next(0); command; command = Next(command)) Add(command);
        return path;
    }

private:
    std::string_view rest;
    Scale scaleX, scaleY;
    QPainterPath path;
    double x = 0, y = 0;

    void SkipBlanks() { rest.remove_prefix(std::min(rest.find_first_not_of(" ,"), rest.size())); }

    char Next(char before)                 // numbers without a letter go on with the same command
    {
        SkipBlanks();
        if (rest.empty()) return 0;
        const char c = rest.front();
        if ((c < 'A' || c > 'Z')) return before == 'M' ? 'L' : before;
        rest.remove_prefix(1);
        return c;
    }
    double Number()
    {
        SkipBlanks();
        double value = 0;
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
        rest.remove_prefix(error == std::errc{} ? size_t(end - rest.data()) : rest.size());
        return value;
    }
    QPointF TakePoint()
    {
        x = Number();
        y = Number();
        return {scaleX(x), scaleY(y)};
    }
    void Add(char command)
    {
        switch (command) {
        case 'M': path.moveTo(TakePoint()); break;
        case 'L': path.lineTo(TakePoint()); break;
        case 'H': x = Number(); path.lineTo(scaleX(x), scaleY(y)); break;
        case 'V': y = Number(); path.lineTo(scaleX(x), scaleY(y)); break;
        case 'Q': { const auto c = TakePoint(); path.quadTo(c, TakePoint()); break; }
        case 'C': { const auto a = TakePoint(), b = TakePoint(); path.cubicTo(a, b, TakePoint()); break; }
        case 'Z': path.closeSubpath(); break;
        case 'O': { const auto c = TakePoint(); const double r = Number(); path.addEllipse(c, scaleX.Length(r), scaleY.Length(r)); break; }
        case 'E': { const auto c = TakePoint(); const double rx = Number(), ry = Number(); path.addEllipse(c, scaleX.Length(rx), scaleY.Length(ry)); break; }
        case 'R': {
            const auto corner = TakePoint();
            const double right = x + Number(), bottom = y + Number();
            path.addRect(QRectF(corner, QPointF(scaleX(right), scaleY(bottom))));
            break;
        }
        case 'A': {
            const auto c = TakePoint();
            const double r = Number(), start = Number(), sweep = Number();
            const QSizeF half(scaleX.Length(r), scaleY.Length(r));
            const QRectF box(c.x() - half.width(), c.y() - half.height(), 2 * half.width(), 2 * half.height());
            path.arcMoveTo(box, start);
            path.arcTo(box, start, sweep);
            break;
        }
        default: rest = {};                // nothing sensible can follow
        }
    }
};

}  // namespace

TPicture DrawOutlines(std::span<const TOutlineShape> shapes, int boxWidth, int boxHeight, int width, int height)
{
    TPicture picture{.width = width, .height = height, .bits = 32};
    if (boxWidth <= 0 || boxHeight <= 0 || width <= 0 || height <= 0) return {};
    QImage image(width, height, QImage::Format_RGBA8888);
    image.fill(0);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const double factorX = double(width) / boxWidth, factorY = double(height) / boxHeight, factor = std::min(factorX, factorY);
    for (const auto& shape : shapes) {
        const double lineWidth = std::max(std::round(shape.width * shape.scale * factor), 1.0);
        const double offset = std::fmod(lineWidth, 2) == 0 ? 0 : 0.5;
        QPen pen(shape.line ? QPen(QColor::fromRgba(shape.line), lineWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin) : QPen(Qt::NoPen));
        if (shape.dashed) pen.setDashPattern({2, 2}), pen.setCapStyle(Qt::FlatCap);
        painter.setPen(pen);
        painter.setBrush(shape.fill ? QBrush(QColor::fromRgba(shape.fill)) : QBrush(Qt::NoBrush));
        painter.drawPath(PathReader(shape.path, {factorX, offset, shape.x, shape.scale}, {factorY, offset, shape.y, shape.scale}).Read());
    }
    painter.end();
    picture.pixels.resize(size_t(width) * size_t(height) * 4);
    for (int y = 0; y < height; y++) std::copy_n(image.constScanLine(y), size_t(width) * 4, picture.pixels.data() + size_t(y) * size_t(width) * 4);
    return picture;
}
