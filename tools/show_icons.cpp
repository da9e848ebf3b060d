// Draws the pictures of data/icons.txt onto one sheet, for whoever adds or changes one:
//   show_icons icons.txt sheet.png [text that the names contain]
// Icons are shown in 16, 24 and 32 pixels, pictures of another size as they are.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>

#include "platform/files.h"
#include "platform/picture.h"
#include "services/whole_files.h"
#include "ui/drawing.h"
#include "ui/icons.h"

namespace {

struct TEntry {
    std::string name;
    int width = 0, height = 0;                 // 0: an icon
};

TEntry EntryOf(const std::string& line)
{
    TEntry entry;
    char name[64] = {};
    std::sscanf(line.c_str(), "%63[^ :] %dx%d:", name, &entry.width, &entry.height);
    entry.name = name;
    return entry;
}

void DrawEntry(const TEntry& entry, int x, int y)
{
    if (entry.width > 0) return DrawNamedBitmap(x, y, entry.width, entry.height, entry.name);
    DrawNamedBitmap(x, y + 8, 16, 16, entry.name);
    DrawNamedBitmap(x + 22, y + 4, 24, 24, entry.name);
    DrawNamedBitmap(x + 52, y, 32, 32, entry.name);
}

}  // namespace

int main(int count, char** arguments)
{
    if (count < 3) return std::puts("show_icons icons.txt sheet.png [text]"), 1;
    const auto folder = std::filesystem::temp_directory_path() / "voxa-icons";
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    std::filesystem::copy_file(arguments[1], folder / "Icons.txt", std::filesystem::copy_options::overwrite_existing, failed);
    if (failed) return std::printf("%s can't be read\n", arguments[1]), 1;
    ProgramFolder = NameOfPath(folder.string()) + '\\';

    TCanvas sheet(1280, 8000, 0xF2F2EC);
    const TDrawOn on(sheet);
    int x = 8, y = 8, rowHeight = 0;
    auto text = ReadWholeFile(ProgramFolder + "Icons.txt") + '\n';
    for (size_t start = 0, end; (end = text.find('\n', start)) != std::string::npos; start = end + 1) {
        const auto line = text.substr(start, end - start);
        const auto entry = EntryOf(line);
        if (line.starts_with('#') || entry.name.empty() || (count > 3 && entry.name.find(arguments[3]) == std::string::npos)) continue;
        const int width = std::max({entry.width, 84, TextWidthNarrow(entry.name)}) + 12;
        if (x + width > sheet.Width()) x = 8, y += rowHeight + 28, rowHeight = 0;
        DrawEntry(entry, x, y);
        rowHeight = std::max({rowHeight, entry.height, 32});
        SetPenTextRGB(0);
        DrawTextDialogNarrow(x, y + std::max(entry.height, 32) + 8, entry.name);
        x += width;
    }
    TCanvas cut(sheet.Width(), std::min(y + rowHeight + 28, sheet.Height()));
    cut.Copy(sheet, {0, 0, cut.Width(), cut.Height()}, 0, 0);
    return SaveCanvas(arguments[2], cut) ? 0 : 1;
}
