#include "platform/clipboard.h"

#include <QApplication>
#include <QClipboard>
#include <QImage>

#include "platform/text.h"
#include "platform/window_inside.h"

void SetClipboardText(std::string_view text)
{
    if (MainWidget()) QApplication::clipboard()->setText(ToQt(text));
}

std::string ClipboardText() { return TextFromUtf8(ClipboardUtf8()); }

std::string ClipboardUtf8() { return MainWidget() ? QApplication::clipboard()->text().toStdString() : std::string(); }

void SetClipboardPicture(const TCanvas& picture)
{
    if (!MainWidget() || picture.Empty()) return;
    const QImage image(reinterpret_cast<const uchar*>(picture.Row(0)), picture.Width(), picture.Height(), picture.Width() * 4, QImage::Format_RGB32);
    QApplication::clipboard()->setImage(image.copy());
}

TCanvas ClipboardPicture()
{
    const QImage image = MainWidget() ? QApplication::clipboard()->image().convertToFormat(QImage::Format_RGB32) : QImage();
    TCanvas canvas(image.width(), image.height());
    for (int y = 0; y < image.height(); y++) {
        const auto* row = reinterpret_cast<const uint32_t*>(image.constScanLine(y));
        std::transform(row, row + image.width(), canvas.Row(y), [](uint32_t pixel) { return pixel & 0xFFFFFF; });
    }
    return canvas;
}
