#include "tools/tool_library.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <optional>
#include <vector>

#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "ui/forms/file_dialog.h"
#include "ui/vector_painter.h"

namespace {

constexpr int GroupSize = 10, FirstGroup = 50;
constexpr TToolFileKind Library{".WZB", 11};

struct TNote { TText<50> lines[4]; };          // what the user wrote about the file; the tools follow
static_assert(sizeof(TNote) == ToolFileNoteSize);

// The dialog lets the user write the note of the drawing. A library has one of its own.
class TOwnNote {
public:
    TOwnNote() : before(current.begin(), current.end()) { std::ranges::fill(current, TText<50>{}); }
    ~TOwnNote() { std::ranges::copy(before, current.begin()); }
    TOwnNote(const TOwnNote&) = delete;
    TNote Written() const
    {
        TNote note;
        std::copy_n(current.begin(), std::min(current.size(), std::size(note.lines)), note.lines);
        return note;
    }
private:
    std::span<TText<50>> current = FileNoteProc();
    std::vector<TText<50>> before;
};

void SaveTools(int first, int count)
{
    const auto table = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    SaveToolFile(Library, BytesOf(std::span(*table).subspan(size_t(first), size_t(count))));
}

// Nothing brings the replaced tools back, so a damaged one doesn't replace any.
bool LoadTools(int first, int most)
{
    const auto name = ChooseToolFile(Library, OpenExisting);
    if (name.empty()) return false;
    ErrorCode = 0;
    auto tools = ReadToolLibrary(name);
    if (!tools) return false;
    const auto table = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    std::vector<int> refused;
    for (int i = 0; i < std::min(int(tools->size()), most); i++) {
        auto& tool = (*tools)[i];
        UpgradeToolRecord(tool);
        tool.ToolColor = uint16_t(LayerColor(first + i));      // that of the layer it now belongs to
        const bool replacesNone = i >= LayerToolCount && IsEmptyTool(tool);     // those behind the drawing's tools always stay
        if (IsImplausibleTool(tool)) refused.push_back(first + i);
        else if (!replacesNone) (*table)[first + i] = tool;
    }
    ChangeTools(*table);
    TellRefusedTools(refused);
    return true;
}

bool IsGroup(int first) { return first >= FirstGroup && first <= ToolCount - GroupSize; }

}  // namespace

std::optional<std::vector<TToolRecord>> ReadToolLibrary(std::string_view name)
{
    const auto bytes = ReadWholeFile(name);
    if (ErrorCode > 0) return {};
    const size_t toolBytes = bytes.size() - std::min(bytes.size(), sizeof(TNote)), count = toolBytes / sizeof(TToolRecord);
    if (count == 0 || count > ToolCount || toolBytes % sizeof(TToolRecord) != 0) {
        constexpr int incomplete = 5;
        InfoBox(GetProgramText(incomplete));
        return {};
    }
    std::vector<TToolRecord> tools(count);
    std::memcpy(static_cast<void*>(tools.data()), bytes.data() + sizeof(TNote), toolBytes);
    return tools;
}

std::string ChooseToolFile(const TToolFileKind& kind, TFileDialogMode mode)
{
    const auto folder = GetParam(ToolFolderBlock);
    auto name = RunFileDialog(folder.empty() ? DataFolder : folder.str(), kind.extension, kind.dialogKind, mode);
    if (!name.empty()) PutParam(ToolFolderBlock, TText<255>(ExtractFileFolder(name)));
    return name;
}

void SaveToolFile(const TToolFileKind& kind, std::string_view bytes)
{
    const TOwnNote note;
    const auto name = ChooseToolFile(kind, SaveAs);
    if (name.empty()) return;
    const auto written = note.Written();
    WriteWholeFile(name, std::string(BytesOf(written)) + std::string(bytes));
}

void SaveToolLibrary() { SaveTools(0, ToolCount); }
bool LoadToolLibrary() { return LoadTools(0, ToolCount); }

void SaveToolGroup(int first)
{
    if (IsGroup(first)) SaveTools(first, GroupSize);
}

void LoadToolGroup(int first)
{
    if (IsGroup(first)) LoadTools(first, GroupSize);
}
