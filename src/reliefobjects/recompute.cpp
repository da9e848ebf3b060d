#include "reliefobjects/recompute.h"

#include <utility>

#include "relief/display_settings.h"
#include "relief/heights_and_boxes.h"
#include "relief/open_and_save.h"
#include "relief/relief_results.h"
#include "relief/relief_settings.h"
#include "reliefobjects/object_grids.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_storing.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int TextObjectsFailed = 4452, TextNotRecomputed = 6000, TextNumber = 6008, TextReplaced = 6019;
constexpr size_t MostFailuresNamed = 12;

constinit bool HeightsAreNew = false;         // objects have shaped the relief since the last warning

std::string ObjectTitle(const TObjectLayer& layer, size_t index)
{
    const int number = layer.objects[index].number;
    const auto line = layer.lines.find(number);
    return "Obj:" + IntToText(int64_t(index + 1)) + '/' + IntToText(int64_t(layer.objects.size())) + "  " + GetProgramText(TextNumber) +
           IntToText(number) + "  " + ObjectKindTitle(line == layer.lines.end() ? ObjectNone : KindOfPropertyLine(line->second));
}

bool CombineObject(const TObjectLayer& layer, size_t index, TReliefGrid& relief, std::vector<std::string>& failures)
{
    PrintStatusLine(-1, ObjectTitle(layer, index));
    const auto object = layer.load(index);
    if (!object || !object->IsActive()) return true;
    auto grid = GridOfObject(*object, relief, KeepAsObjects);
    if (!grid && object->AskForMissingFile() && StoreObjectValues(*object)) grid = GridOfObject(*object, relief, KeepAsObjects);
    if (grid) CombineGrids(relief, *grid, object->combineMode);
    else if (ErrorCode == ErrorAborted && object->problem.empty()) return false;
    if (!grid || !object->problem.empty()) failures.push_back(ObjectTitle(layer, index) + "  " + object->problem);
    ErrorCode = 0;
    return true;
}

void TellFailures(const std::vector<std::string>& failures)
{
    if (failures.empty()) return;
    auto text = GetProgramText(TextObjectsFailed);
    for (size_t i = 0; i < std::min(failures.size(), MostFailuresNamed); i++) text += "\r\n" + failures[i];
    InfoBox(failures.size() > MostFailuresNamed ? text + "\r\n..." : text);
}

bool GoesOnWithDiskSpace(const TObjectLayer& layer)
{
    int64_t needed = 0;
    for (const auto& object : layer.objects)
        if (!FileThere(ReliefObjectBackupName(object.number))) needed += FileByteSize(ReliefFileName);
    if (needed == 0 || RoomForGrids(needed)) return true;
    auto text = IntToText(needed / 1024) + GetProgramText(2266) + "\r\n";
    text += IntToText(std::max<int64_t>(BytesFreeForGrids(), 0) / 1024) + GetProgramText(2267);
    for (const int line : {2268, 2269, 2270, 15}) text += "\r\n" + GetProgramText(line);
    return AskYesNo(text);
}

bool BeginPass(const TObjectLayer& layer)
{
    if (ErrorCode > 0 || (!ReliefFileHasData(ReliefFileName) && !NewReliefCommand()) || !GoesOnWithDiskSpace(layer)) return false;
    if (layer.objects.empty()) DeleteTmrFilesWithRO();
    UpdateMainCaption();
    return true;
}

}  // namespace

bool ObjectsCanRebuildRelief()
{
    const auto header = ReadCurrentReliefHeader();
    return (header.RawMin == 0 && header.RawMax == 0) || FitsRelief(ReliefOfObjects);
}

// Pictures and other programs' reliefs come in steps so fine that their cells end a few millimetres above them, or as coarse as their greys.
static float StepWithRoom(const TReliefHeader& header)
{
    constexpr float enough = 30;
    const float depth = GetParam(NewReliefBlock).Depth, height = header.ZFactor * float(std::max(std::abs(header.RawMin), std::abs(header.RawMax)));
    return std::clamp(+header.ZFactor, ZStepForDepth(std::min(depth, enough)), ZStepForDepth(std::max(depth, 2 * height)));
}

TReliefGrid BlankRelief()
{
    auto header = ReadCurrentReliefHeader();
    header.ZFactor = StepWithRoom(header);
    return AllocReliefGrid(header, 0);
}

TReliefGrid ReliefToShape(std::string_view file)
{
    auto relief = LoadReliefGridAsWork(file);
    const float step = StepWithRoom(relief.header);
    return step != relief.header.ZFactor ? ToInt16Grid(ToFloatGrid(relief), step, relief.header.ZOffset) : relief;
}

bool StoreShapedRelief(TReliefGrid& relief, bool fromNothing)
{
    const bool isTheirs = fromNothing || ObjectsCanRebuildRelief();
    TakeUndoSnapshot(UndoReliefFile);
    if (relief.empty() || !SaveWorkGrid(relief, ReliefFileName)) return false;
    if (isTheirs) NoteReliefOf(ReliefOfObjects);
    HeightsAreNew = true;
    return true;
}

void WarnOfHeightsCutOff()
{
    if (std::exchange(HeightsAreNew, false)) CheckReliefHeightRange();
}

bool CombineObjects(const TObjectLayer& layer, size_t count, TReliefGrid& relief, std::vector<std::string>& failures)
{
    bool whole = !relief.empty();
    for (size_t i = 0; i < count && whole; i++) whole = CombineObject(layer, i, relief, failures);
    RestoreButtonBar();
    return whole;
}

bool RecomputeReliefObjects()
{
    ErrorCode = 0;
    const auto layer = ReadObjectLayer();
    if (!BeginPass(layer)) return false;
    const bool replaces = !ObjectsCanRebuildRelief();
    auto relief = BlankRelief();
    std::vector<std::string> failures;
    const bool done = CombineObjects(layer, layer.objects.size(), relief, failures) && StoreShapedRelief(relief, true);
    RefreshView();
    if (done) TellFailures(failures);
    if (done && replaces) PrintStatusLine(-1, GetProgramText(TextReplaced));
    return done;
}

void AutoRecomputeReliefObjects()
{
    if (GetParam(NewReliefBlock).AutoRecompute && ReliefFileHasData(ReliefFileName)) RecomputeReliefObjects();
}

void AutoRecomputeUnlessReworked()
{
    if (ObjectsCanRebuildRelief()) AutoRecomputeReliefObjects();
    else PrintStatusLine(-1, GetProgramText(TextNotRecomputed));
}

void RecomputeReliefObjectsStepwise()
{
    constexpr int pause = 500;                // milliseconds
    const auto layer = ReadObjectLayer();
    if (layer.objects.empty() || !BeginPass(layer)) return;
    auto relief = BlankRelief();
    std::vector<std::string> failures;
    for (size_t i = 0; i < layer.objects.size(); i++) {
        CombineObject(layer, i, relief, failures);         // Esc leaves out this one alone
        ErrorCode = 0;
        if (!StoreShapedRelief(relief, true)) return;
        RefreshView();
        PrintStatusLine(-1, ObjectTitle(layer, i));
        Delay(pause);
    }
    RestoreButtonBar();
    TellFailures(failures);
    ReliefGraphicMenu();
}
