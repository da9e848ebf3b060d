// All settings of the program: 84 numbered blocks of fixed size, each a packed record of the subsystem
// that owns it. A dialog takes its block, changes its copy and puts it back; that touches memory alone.
// On disk the store is "Voxa.PAR", byte for byte, with the generation before it in "VoxaAlt.PAR".
#pragma once
#include <array>
#include <cassert>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <type_traits>

template <class T, int Number>
struct TParamBlock {                                   // its name says which record it holds
    constexpr operator int() const { return Number; }
};
template <size_t N>
struct TText;

// The numbers that are left out have factory values, but no reader.
inline constexpr TParamBlock<struct TGeneralSettings, 0> GeneralBlock;
inline constexpr TParamBlock<struct TGuideLines, 1> GuideLinesBlock;
inline constexpr TParamBlock<struct TPlotterSettings, 2> PlotterBlock;
inline constexpr TParamBlock<struct TViewSettings, 3> ViewBlock;
inline constexpr TParamBlock<struct TTextToolSettings, 4> TextToolSettingsBlock;
inline constexpr TParamBlock<struct TReliefPathSettings, 5> ReliefPathBlock;
inline constexpr TParamBlock<struct TDistortion, 6> DistortionBlock;
inline constexpr TParamBlock<struct TCorrectionParams, 7> CorrectionBlock;
inline constexpr TParamBlock<struct TScanSettings, 8> ScanSettingsBlock;
inline constexpr TParamBlock<TText<255>, 9> DrawingFolderBlock;
inline constexpr TParamBlock<TText<255>, 10> PictureFolderBlock;
inline constexpr TParamBlock<TText<255>, 11> OutputFolderBlock;
inline constexpr TParamBlock<TText<255>, 12> VectorFolderBlock;
inline constexpr TParamBlock<TText<255>, 13> ReliefFolderBlock;
inline constexpr TParamBlock<struct TDinIsoSettings, 14> DinIsoBlock;
inline constexpr TParamBlock<struct TToolTable, 15> ToolTableBlock;
inline constexpr TParamBlock<struct TSurfaceProbeSettings, 16> SurfaceProbeBlock;
inline constexpr TParamBlock<struct TStampParams, 17> StampBlock;
inline constexpr TParamBlock<struct TDashStyles, 18> DashStylesBlock;
inline constexpr TParamBlock<std::array<uint8_t, 51>, 19> OutputLayersBlock;
inline constexpr TParamBlock<TText<255>, 20> ProjectFileFolderBlock;
inline constexpr TParamBlock<struct TExportSettings, 21> ExportSettingsBlock;
inline constexpr TParamBlock<struct TMachineRecord, 22> MachineBlock;
inline constexpr TParamBlock<struct TPathOptimiseParams, 23> OptimiseBlock;
inline constexpr TParamBlock<struct THatchSettings, 24> HatchBlock;
inline constexpr TParamBlock<struct TReliefMachiningParams, 25> ReliefMachiningBlock;
inline constexpr TParamBlock<TText<255>, 26> DrawingNameBlock;
inline constexpr TParamBlock<struct TPhotoCutParams, 27> PhotoCutBlock;
inline constexpr TParamBlock<struct TLineInputSettings, 28> LineInputBlock;
inline constexpr TParamBlock<struct TReliefSliceParams, 29> SliceBlock;
inline constexpr TParamBlock<struct TStoredCircle, 31> CircularCopyBlock;
inline constexpr TParamBlock<struct TContourMillingParams, 32> MillingBlock;
inline constexpr TParamBlock<struct TSerialSignSettings, 33> SerialSignBlock;
inline constexpr TParamBlock<struct TCutOutParams, 35> CutOutBlock;
inline constexpr TParamBlock<struct TPathFontSettings, 36> PathFontBlock;
inline constexpr TParamBlock<struct TCrossingMarks, 37> CrossingMarksBlock;
inline constexpr TParamBlock<struct TTextLineRecord, 38> TextDefaultsBlock;
inline constexpr TParamBlock<TText<255>, 39> ScannerProgramBlock;
inline constexpr TParamBlock<struct TServer, 40> ServerBlock;
inline constexpr TParamBlock<struct TRadiusFeedTable, 42> FeedTableBlock;
inline constexpr TParamBlock<struct TLayerCutDepths, 43> LayerDepthBlock;
inline constexpr TParamBlock<struct TGuideLines, 44> SecondGuideLinesBlock;
inline constexpr TParamBlock<struct TProfileToolParams, 45> ProfileToolBlock;
inline constexpr TParamBlock<std::array<char, 262>, 46> ContactLinesBlock;
inline constexpr TParamBlock<struct TReportOptions, 47> LayerReportBlock;
inline constexpr TParamBlock<struct TFilterSettings, 48> FilterBlock;
inline constexpr TParamBlock<TText<255>, 49> ConverterBlock;
inline constexpr TParamBlock<TText<255>, 50> ImportFolderBlock;
inline constexpr TParamBlock<TText<255>, 51> LdpFileBlock;
inline constexpr TParamBlock<struct TLineGradientValues, 52> LineGradientBlock;
inline constexpr TParamBlock<struct TPolyradiusSettings, 53> PolyradiusBlock;
inline constexpr TParamBlock<struct TGradientValues, 54> GradientBlock;
inline constexpr TParamBlock<struct TExchangeSettings, 55> ExchangeBlock;
inline constexpr TParamBlock<struct THeaderLines, 56> HeaderLinesBlock;
inline constexpr TParamBlock<struct TSlotParams, 57> SlotBlock;
inline constexpr TParamBlock<struct TNewReliefSettings, 58> NewReliefBlock;
inline constexpr TParamBlock<struct TRectShapeParams, 59> RectShapeBlock;
inline constexpr TParamBlock<struct TLayerHatchParams, 60> LayerHatchBlock;
inline constexpr TParamBlock<TText<255>, 61> ToolFolderBlock;
inline constexpr TParamBlock<struct TBallSettings, 62> BallBlock;
inline constexpr TParamBlock<struct TMirrorSurfaceValues, 63> MirrorSurfaceBlock;
inline constexpr TParamBlock<std::array<TText<255>, 10>, 64> RecentBlock;
inline constexpr TParamBlock<struct TReliefTransform, 66> ReliefTransformBlock;
inline constexpr TParamBlock<struct TSignLayoutSettings, 68> SignLayoutBlock;
inline constexpr TParamBlock<struct TOutputSettings, 69> OutputBlock;
inline constexpr TParamBlock<struct TPhotoLayerSettings, 70> PhotoLayerBlock;
inline constexpr TParamBlock<struct TLg1ExportOptions, 71> Lg1OptionsBlock;
inline constexpr TParamBlock<int32_t, 72> RetouchOperationBlock;
inline constexpr TParamBlock<TText<255>, 73> LayoutFolderBlock;
inline constexpr TParamBlock<struct TShadeCurveTable, 74> ShadeCurveBlock;
inline constexpr TParamBlock<std::array<char, 1659>, 75> HpglExportBlock;
inline constexpr TParamBlock<struct TPropertyCuts, 76> OwnPropertyCutsBlock;
inline constexpr TParamBlock<struct TLatheContourParams, 78> LatheBlock;
inline constexpr TParamBlock<struct THolePatternParams, 79> HolePatternBlock;
inline constexpr TParamBlock<struct TLayerCorrectionTable, 80> LayerCorrectionBlock;
inline constexpr TParamBlock<int32_t, 81> ToolDisplayModeBlock;
inline constexpr TParamBlock<struct TNestingParams, 82> NestingBlock;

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
T GetParamPart(int block)                         // the front of a block
{
    static_assert(std::is_trivially_copyable_v<T>);
    T record;
    GetParam(block, &record, sizeof(T));
    return record;
}

template <class T>
void PutParamPart(int block, const T& record)
{
    static_assert(std::is_trivially_copyable_v<T>);
    PutParam(block, &record, sizeof(T));
}

template <class T, int Number>
T GetParam(TParamBlock<T, Number> block)
{
    static_assert(sizeof(T) <= size_t(ParamBlockSizes[Number]));
    return GetParamPart<T>(block);
}

template <class T, int Number>
void PutParam(TParamBlock<T, Number> block, const std::type_identity_t<T>& record)
{
    static_assert(sizeof(T) <= size_t(ParamBlockSizes[Number]));
    PutParamPart(block, record);
}

// By its number alone, for whoever has no name for it.
template <class T, std::same_as<int> TNumber>
T GetParam(TNumber block) { return GetParamPart<T>(block); }
template <std::same_as<int> TNumber, class T>
void PutParam(TNumber block, const T& record) { PutParamPart(block, record); }

void OpenParameterStore();                        // reads "Voxa.PAR" or begins with the factory values
bool SaveParamFile();                             // false: the old file stays as it is, the user was told

void KeepParams();                                // after every command, quickly and quietly: a crash costs no settings

extern void (*ApplySettingsProc)();               // start-up sets it: copies settings into the variables that work with them

enum TPathOutput : uint8_t { OutputAsks = 1, OutputAtOnce = 2 };      // whether an output opens the export menu, as with 0, or goes where it is set to
TPathOutput PathOutputMode();
void SetPathOutputMode(TPathOutput mode);
