#include "platform/printer.h"

#include <algorithm>
#include <cmath>

#include <QDir>
#include <QFileInfo>
#include <QImage>
#include <QLineEdit>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>

#include "platform/files.h"
#include "platform/system.h"
#include "platform/text.h"
#include "platform/window_inside.h"

QPrinter& KeptPrinter()
{
    static QPrinter printer(QPrinter::HighResolution);
    return printer;
}

bool ChoosePrinter(std::string_view title)
{
    KeptPrinter().setDocName(ToQt(title));
    QPrintDialog dialog(&KeptPrinter(), TopForm());
    auto* file = dialog.findChild<QLineEdit*>("filename"); // for printing into one: the dialog only proposes a folder
    if (file && QFileInfo(file->text()).isDir()) file->setText(QDir(file->text()).filePath(ToQt(title) + ".pdf"));
    return dialog.exec() == QDialog::Accepted;
}

std::string PrinterName() { return FromQt(KeptPrinter().printerName()); }

TPrintSheet SheetOfPrinter()
{
    constexpr double finest = 600, mostPixels = 80e6, longestSide = 32000;
    const QSizeF inches = KeptPrinter().pageRect(QPrinter::Inch).size();
    if (inches.isEmpty()) return {};
    const double dots = std::min({double(KeptPrinter().resolution()), finest, longestSide / std::max(inches.width(), inches.height()),
                                  std::sqrt(mostPixels / (inches.width() * inches.height()))});
    return {int(inches.width() * dots), int(inches.height() * dots), float(dots / 25.4)};
}

bool PrintPage(const TCanvas& page, const TPrintSheet& sheet)
{
    QPrinter& printer = KeptPrinter();
    QPainter painter;
    if (!painter.begin(&printer)) return false;
    const double scale = printer.resolution() / (double(sheet.dotsPerMillimetre) * 25.4);
    const QImage image(reinterpret_cast<const uchar*>(page.Row(0)), page.Width(), page.Height(), page.Width() * 4, QImage::Format_RGB32);
    painter.setRenderHint(QPainter::LosslessImageRendering);
    painter.drawImage(QRectF(0, 0, page.Width() * scale, page.Height() * scale), image);
    return painter.end() && printer.printerState() != QPrinter::Error;
}

bool PrintRawFile(std::string_view file, const std::string& printer)
{
    return !printer.empty() && RunOutsideProgram({"lp", "-s", "-d", TextToUtf8(printer), "-o", "raw", SystemPath(ExpandPath(file))}) == 0;
}
