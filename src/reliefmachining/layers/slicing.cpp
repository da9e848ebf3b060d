#include "reliefmachining/layers/slicing.h"

#include <cmath>
#include <utility>

#include "edit/path_collection.h"
#include "edit/path_view_3d.h"
#include "relief/panel_labels.h"
#include "relief/relief_results.h"
#include "relief/scaling_and_cropping.h"
#include "relief/work_files.h"
#include "reliefmachining/machining_job.h"
#include "reliefmachining/path_output.h"
#include "reliefmachining/relief_preparation.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "ui/screen_regions.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"

#pragma pack(push, 1)
struct TReliefSliceParams {
    uint8_t reserved[19];
    float Border;                             // around the material of a slab
};
#pragma pack(pop)
static_assert(sizeof(TReliefSliceParams) == ParamBlockSizes[SliceBlock]);

namespace {

constexpr float ThinnestSlab = 0.02f;

struct TSlicing {
    float height = 0, thickness = 0, border = 0;
    bool byThickness = true;                  // else the count was entered last
    bool crops = true;
};

// For as long as it lives, all that works on the current relief takes a slab instead.
class TSlabAtHand {
public:
    TSlabAtHand() : before(std::exchange(ReliefFileName, "RELSLAB.TMR")) {}
    ~TSlabAtHand() { DeleteFileIfThere(std::exchange(ReliefFileName, before)); }
    TSlabAtHand(const TSlabAtHand&) = delete;

private:
    std::string before;
};

TCellRectangle MaterialCells(const TReliefGrid& slab, float border)
{
    TCellRectangle cells{slab.columns(), slab.rows(), 0, 0};
    for (int row = 0; row < slab.rows(); row++)
        for (int column = 0; column < slab.columns(); column++)
            if (slab.at(row, column) > 0)
                cells = {std::min(cells.firstColumn, column), std::min(cells.firstRow, row), std::max(cells.lastColumn, column), row};
    if (cells.firstRow > cells.lastRow) return {0, 0, slab.columns() - 1, slab.rows() - 1};
    const int across = NearestWithin(border / slab.header.SpacingX, 0, slab.columns()), up = NearestWithin(border / slab.header.SpacingY, 0, slab.rows());
    return {cells.firstColumn - across, cells.firstRow - up, cells.lastColumn + across, cells.lastRow + up};
}

TPopupMenuRecord MenuAtRight(int title, int firstHint)
{
    return {.X = ScreenMaxX, .Y = WorkTop + 32, .Title = GetProgramText(title), .HintLines = {GetProgramText(firstHint), GetProgramText(firstHint + 1)},
            .DimBackground = false};
}

bool AskSlicing(TSlicing& slicing)
{
    constexpr int textThickness = 2590, textCount = 2591, textCrops = 2592, textBorder = 2593, row = 6, entered = 1, derived = 2;
    const auto entry = [](int text, const std::string& value, const char* icon, int state) {
        return TPopupMenuEntry{GetProgramText(text) + ": " + value, icon, state};
    };
    const float height = slicing.height;
    auto menu = MenuAtRight(2589, 2587);
    menu.Marked = 1;
    for (;;) {
        int32_t count = SlabCount(height, slicing.thickness);
        menu.Entries = {
            entry(textThickness, RealToText(0, 3, slicing.thickness), "SpanTiefen", slicing.byThickness ? entered : derived),
            entry(textCount, IntToText(count), "SCHICHTZAHL", slicing.byThickness ? derived : entered),
            entry(textCrops, BooleanText(slicing.crops), "Auszug", entered),
            entry(textBorder, RealToText(0, 3, slicing.border), "GrenzenOffset", slicing.crops ? entered : MenuUnavailable),
            {GetProgramText(2594), "RelEinzelSch"},
        };
        switch (ShowPopupMenu(menu)) {
        case 1:
            if (AskRealValue(GetProgramText(textThickness), row, slicing.thickness, height / 100, height - 0.01f, height / 5) != LeaveCancel)
                slicing.byThickness = true;
            break;
        case 2:
            if (AskIntegerValue(GetProgramText(textCount), row, count, 2, 99, 1) == LeaveCancel) break;
            slicing.thickness = height / float(count);
            slicing.byThickness = false;
            break;
        case 3: slicing.crops = !slicing.crops; break;
        case 4: AskRealValue(GetProgramText(textBorder), row, slicing.border, 0, 100, 0.1f); break;
        case 5: return true;
        default: return false;
        }
    }
}

bool UserStops()
{
    constexpr int questionStop = 2586;
    return AskYesNo(GetProgramText(questionStop));
}

// False: no more slabs are wanted.
bool ReliefSliceMenu()
{
    auto menu = MenuAtRight(2582, 2580);
    menu.Entries = {{GetProgramText(1671), "ProjNormZoom"}, {GetProgramText(1672), "ProjNZoom"}, {GetProgramText(2583), "ExportFr"},
                    {GetProgramText(2584), "KopAusLayer"}, {GetProgramText(2585), "RelEinzelSch"}};
    ShowPaths3D(ViewPLayers | ViewFixed);
    for (;; ReportAndForgetError())
        switch (ShowPopupMenu(menu)) {
        case 1: ShowPaths3D(ViewPLayers); break;
        case 2: ShowPaths3D(ViewPLayers | ViewZoomed); break;
        case 3: OutputReliefPaths(); break;
        case 4: CopyLayerInto(ReliefPathLayers); break;
        case 5: return true;
        default: if (UserStops()) return false;
        }
}

bool MachineSlab()
{
    for (;;) {
        ShowPlateWithRelief();
        MachineReliefThreeTools();
        if (ErrorCode == 0) {
            const bool goesOn = ReliefSliceMenu();
            DeletePLayersFrom(0);             // nobody is to take them for those of the whole relief
            ForgetReliefOf(PathsOfRelief);
            return goesOn;
        }
        if (ErrorCode > ErrorAborted) ReportAndForgetError();
        if (UserStops()) return false;
    }
}

void RunReliefSlices(const TReliefGrid& relief, const TSlicing& slicing)
{
    const TSlabAtHand slabAtHand;
    for (int number = 0; number < SlabCount(slicing.height, slicing.thickness); number++) {
        auto slab = ReliefSlab(relief, number, slicing.thickness, slicing.crops ? std::optional(slicing.border) : std::nullopt);
        if (!SaveWorkGrid(slab, ReliefFileName)) return;
        if (!MachineSlab()) break;
    }
    ErrorCode = 0;
}

}  // namespace

int SlabCount(float height, float thickness) { return std::max(int((height - ThinnestSlab) / thickness) + 1, 1); }

TReliefGrid ReliefSlab(const TReliefGrid& workGrid, int number, float thickness, std::optional<float> border)
{
    const auto& header = workGrid.header;
    const auto level = [&](int slabs) { return NearestWithin(header.RawMax - slabs * double(thickness) / header.ZFactor, header.RawMin, header.RawMax); };
    auto slab = workGrid;
    ExtractGridSlab(slab, level(number + 1), level(number), false);
    if (border) slab = CropGrid(slab, MaterialCells(slab, *border));
    UpdateGridRange(slab);
    slab.header.ZOffset = -slab.header.RawMax * slab.header.ZFactor;
    return slab;
}

void SliceReliefCommand()
{
    const auto relief = RequireReliefCells() ? LoadReliefFromItsTop() : TReliefGrid();
    if (relief.empty()) return;
    const float height = relief.header.HeightMax - relief.header.HeightMin;
    if (height < ThinnestSlab) return ErrorBox(MessageImpossible);
    auto stored = GetParam(SliceBlock);
    TSlicing slicing{height, height / 3, stored.Border};
    if (!AskSlicing(slicing)) return;
    stored.Border = slicing.border;
    PutParam(SliceBlock, stored);
    RunReliefSlices(relief, slicing);
    ShowPlateWithRelief();
}
