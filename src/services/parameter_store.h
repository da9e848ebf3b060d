// All settings of the program: 84 numbered blocks of fixed size, each a packed record of the subsystem
// that owns it. A dialog takes its block, changes its copy and puts it back; that touches memory alone.
// On disk the store is "Voxa.PAR", byte for byte, with the generation before it in "VoxaAlt.PAR".
#pragma once
#include <array>
#include <cassert>
#include <cstddef>
#include <type_traits>

// Each with its record. The numbers that are left out have factory values, but no reader.
enum TParamBlock : int {
    GeneralBlock = 0,              // TGeneralSettings
    GuideLinesBlock = 1,           // TGuideLines
    PlotterBlock = 2,              // TPlotterSettings
    ViewBlock = 3,                 // TViewSettings
    TextToolSettingsBlock = 4,     // TTextToolSettings
    ReliefPathBlock = 5,           // TReliefPathSettings; the 3-D views and area clearing have their parts of it
    DistortionBlock = 6,           // TDistortion
    CorrectionBlock = 7,           // TCorrectionParams
    ScanSettingsBlock = 8,         // TScanSettings
    DrawingFolderBlock = 9,        // TText<255>, as every folder and file name here
    PictureFolderBlock = 10,
    OutputFolderBlock = 11,
    VectorFolderBlock = 12,
    ReliefFolderBlock = 13,
    DinIsoBlock = 14,              // TDinIsoSettings
    ToolTableBlock = 15,           // TToolTable
    SurfaceProbeBlock = 16,        // TSurfaceProbeSettings
    StampBlock = 17,               // TStampParams
    DashStylesBlock = 18,          // TDashStyles
    OutputLayersBlock = 19,        // TLayerFlags
    ProjectFileFolderBlock = 20,
    ExportSettingsBlock = 21,      // TExportSettings
    MachineBlock = 22,             // TMachineRecord
    OptimiseBlock = 23,            // TPathOptimiseParams
    HatchBlock = 24,               // THatchSettings
    ReliefMachiningBlock = 25,     // TReliefMachiningParams
    DrawingNameBlock = 26,
    PhotoCutBlock = 27,            // TPhotoCutParams
    LineInputBlock = 28,           // TLineInputSettings
    SliceBlock = 29,               // TReliefSliceParams
    CircularCopyBlock = 31,        // TStoredCircle
    MillingBlock = 32,             // TContourMillingParams
    SerialSignBlock = 33,          // TSerialSignSettings
    CutOutBlock = 35,              // TCutOutParams
    PathFontBlock = 36,            // TPathFontSettings
    CrossingMarksBlock = 37,       // TCrossingMarks
    TextDefaultsBlock = 38,        // TTextLineRecord
    ScannerProgramBlock = 39,
    ServerBlock = 40,              // TServer
    FeedTableBlock = 42,           // TRadiusFeedTable
    LayerDepthBlock = 43,          // TLayerCutDepths
    SecondGuideLinesBlock = 44,    // TGuideLines
    ProfileToolBlock = 45,         // TProfileToolParams
    ContactLinesBlock = 46,
    LayerReportBlock = 47,         // TReportOptions
    FilterBlock = 48,              // TFilterSettings
    ConverterBlock = 49,
    ImportFolderBlock = 50,
    LdpFileBlock = 51,
    LineGradientBlock = 52,        // TLastValues of its kind of relief object, as 54 and 63
    PolyradiusBlock = 53,          // TPolyradiusSettings
    GradientBlock = 54,
    ExchangeBlock = 55,            // TExchangeSettings
    HeaderLinesBlock = 56,         // THeaderLines
    SlotBlock = 57,                // TSlotParams
    NewReliefBlock = 58,           // TNewReliefSettings
    RectShapeBlock = 59,           // TRectShapeParams
    LayerHatchBlock = 60,          // TLayerHatchParams
    ToolFolderBlock = 61,
    BallBlock = 62,                // TBallSettings
    MirrorSurfaceBlock = 63,
    RecentBlock = 64,              // TRecentDrawings
    ReliefTransformBlock = 66,     // TReliefTransform
    SignLayoutBlock = 68,          // TSignLayoutSettings
    OutputBlock = 69,              // TOutputSettings
    PhotoLayerBlock = 70,          // TPhotoLayerSettings
    Lg1OptionsBlock = 71,          // TLg1ExportOptions
    RetouchOperationBlock = 72,    // int32_t
    LayoutFolderBlock = 73,
    ShadeCurveBlock = 74,          // TShadeCurveTable
    HpglExportBlock = 75,
    LatheBlock = 78,               // TLatheContourParams
    HolePatternBlock = 79,         // THolePatternParams; the rhinestones have their part of it
    LayerCorrectionBlock = 80,     // TLayerCorrectionTable
    ToolDisplayModeBlock = 81,     // int32_t
    NestingBlock = 82,             // TNestingParams
};

constexpr int ParamBlockSizes[] = {
    165, 443, 846, 126, 197, 2862, 12, 107, 31, 256, 256, 256, 256, 256, 8601, 28000, 60, 49, 217, 51, 256,
    560, 4075, 28, 34, 87, 256, 369, 287, 23, 22, 7, 119, 206, 256, 88, 12, 4002, 160, 256, 512, 512,
    117, 81, 443, 420, 262, 11, 21, 256, 256, 256, 517, 261, 10, 8, 204, 42, 127, 25, 20, 256, 15,
    17, 2560, 470, 26, 256, 162, 3, 160, 6, 4, 256, 350, 1659, 18, 586, 10, 150, 3825, 4, 36, 274,
};
constexpr int ParamBlockCount = int(std::size(ParamBlockSizes));

constexpr int ParamOffset(int block)              // where a block begins; the store's whole size behind the last one
{
    int offset = 152;                             // a head that nobody uses
    for (int i = 0; i < block && i < ParamBlockCount; i++) offset += ParamBlockSizes[i];
    return block < 0 ? 0 : offset;
}
static_assert(ParamOffset(15) == 14822 && ParamOffset(ParamBlockCount) == 69766);

void GetParam(int block, void* to, size_t size);  // a size below the block's takes its first part
void PutParam(int block, const void* from, size_t size);

template <class T>
T GetParam(int block)
{
    static_assert(std::is_trivially_copyable_v<T>);
    T record;
    GetParam(block, &record, sizeof(T));
    return record;
}

template <class T>
    requires(!std::is_pointer_v<T>)
void PutParam(int block, const T& record)
{
    static_assert(std::is_trivially_copyable_v<T>);
    PutParam(block, &record, sizeof(T));
}

void OpenParameterStore();                        // reads "Voxa.PAR" or begins with the factory values
bool SaveParamFile();                             // false: the old file stays as it is, the user was told

void KeepParams();                                // after every command, quickly and quietly: a crash costs no settings

extern void (*ApplySettingsProc)();               // start-up sets it: copies settings into the variables that work with them

int PathOutputMode();                             // what follows an output: 0 and 1 the export menu, 2 the export at once
void SetPathOutputMode(int mode);
