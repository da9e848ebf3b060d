#include "shell/parameter_defaults.h"

#include <cstring>
#include <initializer_list>
#include <string>
#include <variant>

#include "documents/layer_report.h"
#include "edit/shapes.h"
#include "fonts/editor/path_font.h"
#include "formats/plotter_settings.h"
#include "machines/machine_record.h"
#include "machines/probing/surface_probing.h"
#include "machining/hatch_clearing_command.h"
#include "machining/lathe.h"
#include "machining/line_styles.h"
#include "machining/radius_correction.h"
#include "machining/stamps/stamp_settings.h"
#include "paths/arc_fitting.h"
#include "paths/cut_out_settings.h"
#include "paths/layer_depths.h"
#include "paths/path_optimisation.h"
#include "pictures/photo/photo_hatching.h"
#include "pictures/photo/photo_parameters.h"
#include "pictures/scan_raster.h"
#include "platform/files.h"
#include "post/dialects.h"
#include "post/output_files.h"
#include "relief/filters.h"
#include "relief/size_commands.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/hole_patterns.h"
#include "reliefmachining/layers/layer_loop.h"
#include "reliefmachining/machining_settings.h"
#include "reliefobjects/kinds/last_values.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/correction_parameters.h"
#include "store/export_settings.h"
#include "store/new_relief_settings.h"
#include "store/relief_path_settings.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/view_marks.h"
#include "text/signs/serial_run.h"
#include "text/signs/sign_settings.h"
#include "text/text_tool_settings.h"
#include "ui/palettes.h"
#include "vectorops/copies.h"
#include "vectorops/layout_transforms.h"
#include "vectorops/line_input_settings.h"
#include "vectorops/nesting.h"
#include "vectorops/profiles/profile_tools.h"

namespace {

using Byte = uint8_t;
using Int16 = int16_t;
using Int32 = int32_t;

struct TFactoryValue {
    int offset;
    std::variant<Byte, Int16, Int32, float, char, std::string_view> value;
};
struct TFactoryValues {
    int block;
    std::initializer_list<TFactoryValue> values;
    int first = 0, step = 0, count = 1;              // for records that stand in a row, all alike
};

// Bytes that no member of a record names. They go back to the user's file as they are.
const TFactoryValues FactoryValues[] = {
    // views, projection, clearing
    {ReliefPathBlock, {{0, 0.5f}, {8, 2.0f}, {25, 'W'}, {36, 100.0f}, {40, 100.0f}, {2629, 50.0f},
         {2633, 25.0f}, {2637, 50.0f}, {2641, Byte(1)}, {2642, Byte(1)}, {2643, 50.0f}, {2647, 50.0f}, {2651, 25.0f},
         {2655, 25.0f}, {2659, 50.0f}, {2663, 50.0f}, {2667, 50.0f}, {2671, 50.0f}, {2675, 25.0f}, {2679, 50.0f},
         {2683, 50.0f}, {2687, 50.0f}, {2691, 25.0f}, {2695, 16.666667f}, {2699, 50.0f}, {2703, 33.333332f}, {2707, Byte(1)},
         {2709, Byte(1)}, {2711, 50.0f}, {2715, 50.0f}, {2724, 1.0f}, {2728, 5.0f}, {2732, 30.0f}, {2736, 2.3094011f},
         {2740, 10.0f}, {2744, 5.0f}, {2748, 2.0f}, {2752, 8.0f}, {2768, 0.1f}, {2772, 'J'}, {2774, 0.5f}, {2779, 1.5707964f},
         {2783, -1.5707964f}, {2787, 1.5707964f}, {2791, -1.5707964f}, {2803, 1.0f}, {2807, Int16(1)}, {2809, Int16(1)},
         {2815, 100.0f}, {2819, 1.0f}, {2823, 1.5707964f}, {2827, -1.5707964f}, {2831, 1.5707964f}, {2835, -1.5707964f},
         {2843, Int16(1)}}},
    {ReliefPathBlock, {{17, 100.0f}, {22, 100.0f}, {26, 100.0f}}, 133, 48, 52},
    // layers that are exported: all
    {OutputLayersBlock, {{0, Byte(1)}}, 0, 1, 51},
    // import and export menus
    {ExportSettingsBlock, {{297, Int16(3006)}, {555, Byte(1)}, {556, Byte(1)}, {557, Byte(1)}, {558, Byte(1)}, {559, Byte(1)}}},
    // relief slicing
    {SliceBlock, {{0, 'J'}, {1, 'J'}, {2, 100.0f}, {6, 100.0f}, {10, 'J'}, {11, 100.0f}, {15, 100.0f}}},
    // not read, as 65, 77 and 83
    {30, {{2, Int16(1)}, {4, Int16(2)}, {10, 0.5f}, {14, 0.1f}, {18, 0.5f}}},
    // polygons, the profile box
    {ProfileToolBlock, {{10, 10.0f}, {14, 3.0f}, {332, 1.0f}, {340, 2.0f}, {344, 90.0f}, {352, 0.5f}, {360, 1.5f}, {364, -90.0f},
          {372, 1.0f}, {380, 2.0f}, {388, 90.0f}, {396, 90.0f}, {400, 1.0f}, {416, 90.0f}}},
    // new reliefs
    {NewReliefBlock, {{20, Int16(1100)}, {22, Int16(400)}, {24, Int16(1)}, {91, Int16(-1)}, {107, Int16(1)}, {121, Byte(1)},
          {122, Byte(1)}, {123, Byte(1)}, {124, Int16(9)}}},
    {65, {{6, "leer"}}, 0, 47, 10},
    // HP-GL export
    {HpglExportBlock, {{1280, 90.4f}, {1284, 72.4f}, {1288, 20.0f}, {1292, 0.8f}, {1296, Int16(2)}, {1298, 1.25f}, {1302, 1.25f},
          {1306, 1.25f}, {1310, Int16(-1)}, {1312, 16.0f}, {1316, 20.0f}, {1328, 22.6f}, {1332, 39.0f}, {1336, 53.5f},
          {1340, 72.5f}, {1344, 83.0f}, {1348, 90.4f}, {1352, 22.6f}, {1356, 25.0f}, {1360, 28.5f}, {1364, 38.5f},
          {1368, 54.0f}, {1372, 72.4f}, {1376, Int16(1)}, {1378, Int16(1)}, {1380, Int16(1)}, {1382, Int16(1)},
          {1384, Int16(1)}, {1386, Int16(1)}, {1388, 0.05f}, {1392, 0.015f}, {1491, 0.5f}, {1495, 2.0f}, {1500, Int16(2)},
          {1504, 0.1f}, {1508, 0.2f}, {1512, 0.15f}, {1516, 140.0f}, {1520, Int16(2)}, {1524, 20.0f}, {1528, 0.5f},
          {1532, 45.0f}, {1540, Int16(3)}, {1542, Int16(60)}, {1544, Int16(1)}, {1546, 30.0f}, {1550, 99.0f}, {1556, 15.0f},
          {1560, 40.0f}, {1564, Int16(2)}, {1570, Int16(1)}, {1572, Int16(2)}, {1574, 18.0f}, {1586, 20.0f}, {1590, Int16(6)},
          {1592, Int16(2)}, {1594, Int16(2)}, {1596, 18.0f}, {1604, 15.0f}, {1608, 15.0f}, {1612, 0.1f}, {1620, Int32(8)},
          {1624, 3.0f}, {1632, 0.2f}, {1636, Int16(1)}}},
    // impossible as such: none are kept yet
    {OwnPropertyCutsBlock, {{0, Int32(16911)}, {4, Int16(2)}, {6, Int16(1)}, {8, Int16(1)}, {10, Int32(5000)}, {14, 30.0f}}},
    {77, {{321, Byte(50)}, {322, Int16(2010)}, {324, Int16(1)}, {326, Int16(2)}, {328, Int16(1)}, {330, "leer"}}},
    // rhinestones
    {HolePatternBlock, {{2, 'J'}, {3, 'N'}, {4, Int16(16)}, {6, 25.0f}, {10, Int16(2)}, {16, 45.0f}, {20, 'J'}, {21, Int16(1)}, {31, 8.0f},
          {35, Byte(1)}, {40, 1.0f}, {44, Int16(1)}, {48, 1.0f}, {52, Int16(1)}, {54, 1.0f}, {58, 1.0f}, {62, 1.0f}}},
    {83, {{0, 95.0f}, {4, 45.0f}, {8, 60.0f}, {12, 150.0f}, {16, Int16(16)}, {18, "Layer16.TMP"}}},
};

constexpr TShadeCurveTable ShadeCurves{{{
    {0, 0, 0, 0, 100},
    {0, 0, 127, 0, 0},
    {127, -127, -127, 0, 0},
    {127, -127, 127, 0, 0},
    {0, 127, 0, 0, 0},
    {127, 127, -127, 0, 0},
    {127, 40, -127, 0, 40},
    {127, 112, -127, -20, 0},
    {127, 112, -10, -30, 0},
    {127, 90, 50, -40, 20},
    {127, 50, 60, -40, 20},
    {127, 40, -30, -20, -100},
    {-127, 127, 127, -10, 0},
    {-120, 69, 71, -30, 0},
}}};

// Texts that begin with the folder in which the settings are made.
constexpr struct { int block, offset; std::string_view rest; } FolderValues[] = {
    {9, 0, ""}, {10, 0, ""}, {11, 0, ""}, {12, 0, ""}, {13, 0, ""}, {20, 0, ""}, {26, 0, ""}, {77, 0, ""},
    {21, 299, "PROJECT\\"},
    {73, 0, "QSchild\\"},
    {75, 512, "PROJECT\\DuvoriNC.plt"},
};

void Put(char* to, std::string_view text)
{
    *to = char(text.size());
    std::memcpy(to + 1, text.data(), text.size());
}

template <class T>
void Put(char* to, T number) { std::memcpy(to, &number, sizeof(T)); }

void PutFactoryValues()
{
    for (const auto& row : FactoryValues) {
        std::string image(ParamBlockSizes[row.block], '\0');
        GetParam(row.block, image.data(), image.size());
        for (int i = 0; i < row.count; i++)
            for (const auto& [offset, value] : row.values)
                std::visit([&](auto v) { Put(image.data() + row.first + i * row.step + offset, v); }, value);
        PutParam(row.block, image.data(), image.size());
    }
}

void PutFolderValues()
{
    const auto folder = ExpandPath("");
    for (const auto& [block, offset, rest] : FolderValues) {
        std::string image(ParamBlockSizes[block], '\0');
        GetParam(block, image.data(), image.size());
        Put(image.data() + offset, TText<255>(folder + std::string(rest)));
        PutParam(block, image.data(), image.size());
    }
}

void PutReliefPasses()
{
    TReliefMachiningParams params;
    params.filtersSpikes() = 1;
    PutParam(ReliefMachiningBlock, params);
}

}  // namespace

void SetAllParamDefaults()
{
    for (int block = 0; block < ParamBlockCount; block++)
        PutParam(block, std::string(ParamBlockSizes[block], '\0').data(), ParamBlockSizes[block]);
    PutParam(GeneralBlock, TGeneralSettings{});
    PutParam(PlotterBlock, TPlotterSettings{});
    PutParam(ViewBlock, TViewSettings{});
    PutParam(CorrectionBlock, TCorrectionParams{});
    PutParam(MillingBlock, TContourMillingParams{});
    PutParam(LayerCorrectionBlock, TLayerCorrectionTable{});
    PutParam(MachineBlock, TMachineRecord{});
    PutParam(OutputBlock, TOutputSettings{});
    PutParam(Lg1OptionsBlock, TLg1ExportOptions{});
    PutParam(SurfaceProbeBlock, TSurfaceProbeSettings{});
    PutParam(StampBlock, TStampParams{});
    PutParam(OptimiseBlock, TPathOptimiseParams{});
    PutParam(PhotoCutBlock, TPhotoCutParams{});
    PutParam(LineInputBlock, TLineInputSettings{});
    PutParam(SerialSignBlock, TSerialSignSettings{});
    PutParam(CutOutBlock, TCutOutParams{});
    PutParam(PathFontBlock, TPathFontSettings{});
    PutParam(FeedTableBlock, TRadiusFeedTable{});
    PutParam(SlotBlock, TSlotParams{});
    PutParam(RectShapeBlock, TRectShapeParams{});
    PutParam(LayerHatchBlock, TLayerHatchParams{});
    PutParam(SignLayoutBlock, TSignLayoutSettings{});
    PutParam(PhotoLayerBlock, TPhotoLayerSettings{});
    PutParam(LatheBlock, TLatheContourParams{});
    PutParam(NestingBlock, TNestingParams{});
    PutParam(ReliefPathBlock, TReliefPathSettings{});
    PutParam(NewReliefBlock, TNewReliefSettings{});
    PutParam(ExportSettingsBlock, TExportSettings{});
    PutParam(DashStylesBlock, TDashStyles{});
    PutParam(ShadeCurveBlock, ShadeCurves);
    PutParam(TextToolSettingsBlock, TTextToolSettings{});
    PutParam(DistortionBlock, TDistortion{});
    PutParam(HatchBlock, THatchSettings{{.XMax = 100, .YMax = 100, .Clearance = 0.5f}});
    PutParam(CircularCopyBlock, TStoredCircle{});
    PutParam(LayerDepthBlock, TLayerCutDepths{});
    PutParam(ProfileToolBlock, TProfileToolParams{.height = 1, .flatStart = 0.1f, .width = 2, .parabolaX = 0.1f, .bezierX1 = 1, .bezierY1 = 1,
                                                  .bezierX2 = 1.2f, .segment = {10, 8, 1}, .kind = ProfileSlope});
    PutParam(LayerReportBlock, TReportOptions{.Total = 1});
    PutParam(FilterBlock, TFilterSettings{});
    PutParam(LineGradientBlock, TLineGradientValues{});
    PutParam(PolyradiusBlock, TPolyradiusSettings{});
    PutParam(GradientBlock, TGradientValues{});
    PutParam(ExchangeBlock, TExchangeSettings{});
    PutParam(BallBlock, TBallSettings{});
    PutParam(MirrorSurfaceBlock, TMirrorSurfaceValues{});
    PutParam(ReliefTransformBlock, TReliefTransform{});
    PutParam(HolePatternBlock, THolePatternParams{});
    PutFactoryValues();
    PutFolderValues();
    PutReliefPasses();
    ResetGuideLines();
    ResetScanSettings();
    ResetTextDefaults();
    DefaultToolTable();
    ResetDinIsoSettings();
}

void ResetScanSettings() { PutParam(ScanSettingsBlock, TScanSettings{}); }

void ResetJobSettings()
{
    TLayerFlags all;
    all.fill(1);
    PutParam(OutputLayersBlock, all);
    auto milling = GetParam(MillingBlock);
    milling.Allowance = 0;
    PutParam(MillingBlock, milling);
    PutPropertyCuts(GetParam(OwnPropertyCutsBlock));
    ForgetLastProgram();
}

void ResetLayerMachiningSettings() { PutParam(LayerCorrectionBlock, TLayerCorrectionTable{}); }

void ResetGuideLines()
{
    PutParam(GuideLinesBlock, TGuideLines{});
    PutParam(SecondGuideLinesBlock, TGuideLines{});
}
