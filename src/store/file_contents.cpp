#include "store/file_contents.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/main_window.h"
#include "ui/widgets/choice_box.h"

constinit bool ProtectPathsOption = false, ProtectLinesOption = false;

namespace {

constexpr int CommandEditQuestion = 8501;

// Ends at the first record that passes the test.
template <class F>
bool AnyRecord(std::string_view name, F test)
{
    if (FileTypeOfName(name) == KindVectors2D) return std::ranges::any_of(ReadVectors(name).value_or(TVectorArray{}), test);
    auto in = OpenVectorFile(name);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in))
        if (std::any_of(block.begin(), block.end(), test)) return true;
    return false;
}

bool IsToolKind(int kind) { return kind >= KindToolShape && kind <= KindToolNumber; }

bool IsLineRecord(const TVectorRecord& r) { return r.kind == KindLine; }

bool HasProperty(const TVectorRecord& r)      // other marks only make it stand out
{
    const float mark = r.kind == KindContour ? std::nearbyint(r.z) : 0;
    return mark < 0 && mark != -3 && mark != -5 && mark != -10 && mark != -11;
}

enum TAnswer { AnswerCancel = 1, AnswerKeep = 2, AnswerRemove = 3 };

int AskAboutProtected(int textNumber)
{
    const THelpAbout help(CommandEditQuestion);
    const int answer = ShowChoiceBox(GetProgramText(1505, -29), TextLines({textNumber, 1083}),
                                     {{GetProgramText(TextCancel), "Abbruch"}, {GetProgramText(1493), "OK"}, {GetProgramText(134), "LOESCHEN"}},
                                     AnswerKeep, AnswerRemove);
    if (answer == AnswerKeep || answer == AnswerRemove) return answer;
    MouseButtons = MouseRight;
    return AnswerCancel;
}

bool HoldsDrawing(std::string_view name) { return name == CurrentLayerFile() || (SelectionActive && name == SelectionFile); }

// What belongs to the drawing can be brought back.
bool ChangeWithUndo(std::string_view name, void (*change)(TVectorArray&))
{
    auto records = ReadVectors(name);
    if (!records) return false;
    if (HoldsDrawing(name)) TakeUndoSnapshot();
    change(*records);
    return WriteVectorFile(name, *records);
}

}  // namespace

bool IsPathRecord(const TVectorRecord& r) { return IsToolKind(r.kind) && (r.kind <= KindToolCorner || r.kind >= KindToolPlunge); }
bool FileHasPathRecords(std::string_view name) { return AnyRecord(name, IsPathRecord); }
bool FileHasLines(std::string_view name) { return AnyRecord(name, IsLineRecord); }
bool FileHasProperties(std::string_view name) { return AnyRecord(name, HasProperty); }
bool FileHasPenUpPoints(std::string_view name) { return AnyRecord(name, StartsGroupShape); }

bool FileHasObjectMarkers(std::string_view name)
{
    return AnyRecord(name, [](const TVectorRecord& r) { return r.kind == KindContour && r.z < -1000; });
}

int FileContentFlags(std::string_view name, int asked)
{
    if (!ProtectPathsOption) asked &= ~(ContentPaths | ContentPathHeads);
    if (!ProtectLinesOption) asked &= ~ContentLines;
    int found = 0;
    if (asked) AnyRecord(name, [&](const TVectorRecord& r) {
        const int content = IsToolKind(r.kind) ? ContentPaths : r.kind == KindLine ? ContentLines
            : IsPathHeadKind(r.kind) ? ContentPathHeads : 0;
        return (found = content & asked) != 0;
    });
    return found;
}

int ScanFileContent(std::string_view name)
{
    int found = 0;
    AnyRecord(name, [&](const TVectorRecord& r) {
        if (r.kind == KindLine || r.kind == KindPenUp) found |= 1;
        if (IsToolKind(r.kind)) found |= 2;
        return found == 3;
    });
    return found;
}

bool FileHoldsOnlyPoints(std::string_view name)
{
    const auto records = ReadVectorFile(name);
    for (size_t i = 0; i < records.size(); i++) {
        const bool marksStart = records[i].kind == KindPoint && i > 0 && records[i - 1].kind == KindContour && SamePoint(records[i], records[i - 1]);
        if (records[i].kind != KindContour && !marksStart) return false;
    }
    return true;
}

bool ArrayContoursClosed(const TVectorArray& records)
{
    const TVectorRecord *start = nullptr, *last = nullptr;
    int count = 0;
    const auto closed = [&] { return !start || (count > 2 && SamePoint(*start, *last)); };
    for (const auto& r : records) {
        if (r.kind == KindContour) {
            if (!closed()) return false;
            start = last = &r;
            count = 1;
        } else if (r.kind == KindPoint || r.kind == KindLine) {
            last = &r;
            count++;
        }
    }
    return closed();
}

TPathCount CountPathsAndMaxDepth(std::string_view name)
{
    TPathCount count;
    float pathDepth = 0;
    AnyRecord(name, [&](const TVectorRecord& r) {
        if (r.kind == KindToolNumber) count.paths++;
        if (r.kind == KindToolDepths) pathDepth = r.y;
        if (r.kind == KindPoint) count.maxDepth = std::max(count.maxDepth, pathDepth);
        if (r.kind == KindLine && r.z > count.maxDepth) count.maxDepth = r.z;
        return false;
    });
    return count;
}

int CountMarkedPaths(std::string_view name)
{
    int count = 0;
    AnyRecord(name, [&](const TVectorRecord& r) {
        if (r.kind == KindToolPlunge && r.y > 0) count++;
        return false;
    });
    return count;
}

void ClearContourStartMarkers(TVectorArray& records)
{
    for (auto& r : records)
        if (r.kind == KindContour && r.z < 0) r.z = 0;
}

bool StripPathRecords(std::string_view name)
{
    return ChangeWithUndo(name, [](TVectorArray& records) {
        std::erase_if(records, [](const TVectorRecord& r) { return IsPathHeadKind(r.kind); });
    });
}

bool ConvertLineRecords(std::string_view name)
{
    return ChangeWithUndo(name, [](TVectorArray& records) {
        for (auto& r : records)
            if (r.kind == KindLine || (r.kind == KindPoint && !StartsGroupShape(r))) r = {KindPoint, r.x, r.y, 0};
    });
}

bool ConfirmVectorFileEdit(std::string_view name, int flags)
{
    const bool paths = (flags & EditAsksPaths) && ProtectPathsOption && FileHasPathRecords(name);
    const bool lines = (flags & EditAsksLines) && ProtectLinesOption && FileHasLines(name);
    if ((flags & EditClearsMarkers) && FileHasProperties(name) && !AskYesNoTwoLines(GetProgramText(1018), GetProgramText(1019))) {
        MouseButtons = MouseRight;
        return false;
    }
    if (!paths && !lines) return true;
    const int answer = AskAboutProtected(paths && lines ? 1634 : paths ? 1632 : 1633);
    if (answer == AnswerRemove) return (!paths || StripPathRecords(name)) && (!lines || ConvertLineRecords(name));
    return answer == AnswerKeep;
}

int ConfirmPathLayerEdit(std::string_view name)
{
    constexpr int nothingToAsk = 4;
    if (!ProtectPathsOption || !FileHasPathRecords(name)) return nothingToAsk;
    const int answer = AskAboutProtected(1632);
    return answer == AnswerRemove && !StripPathRecords(name) ? AnswerCancel : answer;
}

bool PrepareCurrentLayerEdit(int flags)
{
    if (!ReturnSelectionToLayer()) return false;
    if (VectorRecordCount(CurrentLayerFile()) > 0) return ConfirmVectorFileEdit(CurrentLayerFile(), flags);
    ErrorBox(MessageNothingThere);
    WaitMouseRelease();
    return false;
}

std::string EditSourceFileName()
{
    if (SelectionActive && VectorRecordCount(SelectionFile) > 0) return std::string(SelectionFile);
    if (VectorRecordCount(CurrentLayerFile()) >= 2) return CurrentLayerFile();
    ErrorBox(MessageNothingThere);
    return {};
}
