#include "text/text_lists.h"

#include <bit>

#include "platform/text.h"
#include "services/parameter_store.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "ui/forms/file_dialog.h"

namespace {

bool IsUtf8(std::string_view bytes)
{
    int following = 0;
    for (const char byte : bytes) {
        const int ones = std::countl_one(uint8_t(byte));
        if ((ones == 1) != (following > 0) || ones > 4) return false;
        following = ones == 1 ? following - 1 : std::max(ones - 1, 0);
    }
    return following == 0;
}

std::string TextOfBytes(std::string_view bytes)
{
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (!IsUtf8(bytes)) return TextFromAnsi(bytes);
    return TextFromUtf8(bytes.substr(bytes.starts_with(byteOrderMark) ? byteOrderMark.size() : 0));
}

}  // namespace

std::vector<std::string> ReadListLines(std::string_view file)
{
    std::vector<std::string> lines;
    TTextFile in{.name = std::string(file), .text = TextOfBytes(ReadWholeFile(file))};
    while (!EndOfText(in)) lines.push_back(ReadLnLogged(in));
    return lines;
}

bool WriteListLines(std::string_view file, std::span<const std::string> lines)
{
    std::string bytes;
    for (const auto& line : lines) bytes += TextToAnsi(line) + "\r\n";
    return WriteWholeFile(file, bytes);
}

std::string ChooseListFile(std::string_view extension, int kind)
{
    return ChooseFileInKeptFolder(ImportFolderBlock, extension, kind, OpenExisting);
}
