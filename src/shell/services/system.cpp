#include "shell/services/system.h"

#include "platform/clipboard.h"
#include "platform/text.h"
#include "platform/window.h"
#include "shell/services/program_texts.h"
#include "shell/services/whole_files.h"

void (*PumpProc)() = nullptr;

std::string ProductName() { return "Voxa"; }
std::string ProgramTitle() { return ProductName() + std::string(" - CAD/CAM für Fräs-/Graviermaschinen"_t); }
std::string VersionText() { return "Ver.: 8.204.7 231215 BC:1"; }

bool RunProgram(const TArguments& arguments, bool wait)
{
    const bool started = wait ? RunOutsideProgram(arguments, PumpProc) >= 0 : StartOutsideProgram(arguments);
    if (!started) ErrorBoxText((arguments.empty() ? std::string() : NameOfPath(arguments[0])) + ' ' + GetProgramText(1809));
    ChangeFolder(DataFolder);
    return started;
}

void SystemBeep(int) { Beep(); }

TScanSize ClipboardPictureToScan()
{
    const auto picture = ClipboardPicture();
    if (picture.Empty()) return {};
    const TScanSize size{(picture.Width() + 7) / 8 * 8, picture.Height()};
    auto out = WriteNewFile("Scan0.TMP");
    std::string row;
    for (int y = 0; y < size.height; y++) {
        row.assign(size_t(size.width / 8), 0);
        for (int x = 0; x < picture.Width(); x++)
            if ((picture.Row(y)[x] & 0xFFFFFF) == 0) row[size_t(x / 8)] |= char(0x80 >> x % 8);
        Put(out, row);
    }
    Put(out, std::string(row.size(), 0));                     // the scanner reads one row ahead
    return FinishFile(out, false) ? size : TScanSize{};
}
