#include "platform/pdf_picture.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPdfDocument>

TCanvas PdfPagePicture(std::string_view bytes, int page, int width, int height)
{
    QBuffer source;
    source.setData(QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size())));
    source.open(QIODevice::ReadOnly);
    QPdfDocument document;
    document.load(&source);
    const QSize size = document.pagePointSize(page - 1).scaled(width, height, Qt::KeepAspectRatio).toSize().boundedTo({width, height});
    const QImage picture = size.isEmpty() ? QImage() : document.render(page - 1, size);
    if (picture.isNull()) return {};

    TCanvas paper(size.width(), size.height());             // the picture is clear where nothing is printed
    QImage pixels(reinterpret_cast<uchar*>(paper.Row(0)), size.width(), size.height(), size.width() * 4, QImage::Format_RGB32);
    pixels.fill(Qt::white);
    QPainter(&pixels).drawImage(0, 0, picture);
    for (int y = 0; y < paper.Height(); y++)
        for (auto& pixel : std::span(paper.Row(y), paper.Width())) pixel &= 0xFFFFFF;
    return paper;
}
