// The settings that every module reads: parameter blocks 0 (general), 3 (screen and view), 69 and 71.
// The members' values are the factory settings. Lengths are millimetres, angles degrees.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

#include "services/vector_records.h"

#pragma pack(push, 1)
struct TGeneralSettings {                         // block 0
    float ConnectGap = 0;                         // closed by the command that connects a layer's paths
    float StrokeWidth = 1;                        // of widened strokes
    int16_t StrokePasses = 3;
    float StrokeGap = 0.5f;                       // left in front of other lines by shortened strokes
    float DotSpacing = 1;                         // dotted contours
    uint8_t SymbolKind = 2;
    float SymbolWidth = 0.1f, SymbolHeight = 0.1f;
    float ArcTolerance = 0.01f;                   // KT: how far arcs may stray from the points they replace, 0 keeps the points
    uint8_t IsoImportOptions = 5;
    uint8_t reserved1[16] = {};
    int32_t WorkMilliseconds = 0;                 // of commands, since the last exit
    int32_t WorkSeconds = 0;                      // all before that
    uint8_t reserved2 = 2;
    float ExtraDepth = 0;                         // depth passes: added to every pass
    float Infeed = 1;
    int16_t PassDivision = 2;                     // 1 equal passes, 2 the remainder last
    float RampAngle = 30;                         // depth passes, approach and relief machining
    float ApproachArcAngle = 90, ApproachArcFactor = 2;
    float reserved3 = 2;
    int32_t DepthPassOptions = 0;
    int16_t ReliefPassKind = 1;
    int16_t ReliefResolution = 3;
    float RampSideAngle = 1;
    float ReliefAllowance = 0.1f;
    float PathTolerance = 0.001f;                 // relief and photo machining
    char ContourWise = 'N';                       // J: each contour to its full depth before the next
    char reserved4 = 'J';
    int32_t FastPathLimit = 16000;
    int32_t MaxPolygonPoints = 8000;
    uint8_t ViewDrawFlags = 8;                    // flags of DrawVectorFile
    uint8_t ViewOptions = 12;                     // a TViewOptions
    uint8_t reserved5 = 0;
    uint8_t StartOptions = 2;                     // a TStartOptions
    uint8_t HelpNotesOn = 1;
    uint8_t ToolsWithDrawing = 1;                 // new drawings reset the tools, opened ones bring theirs
    float OutlineWidth = 0.01f;
    uint8_t OutlineRound = 1;
    float CornerRadius = 0.5f;
    uint8_t CornerKind = 1;
    float MeasureX = 0, MeasureY = 0;             // where the measuring line began last
    float TabWidth = 1, TabHeight = 0.2f;         // holding tabs
    uint8_t TabMode = 0;
    int16_t ApproachKind = 1, ApproachSide = 1;
    uint8_t MirrorAbout = 2;                      // 1 the drawing's box, 2 the plate
    float PlateOffsetX = 10, PlateOffsetY = 10;
    uint8_t EpsPaintMode = 2;                     // 1 stroked, 2 filled as well
    uint8_t EpsCurveMode = 2;                     // 2: arcs become curves
    int16_t reserved6 = 0;
    int16_t LanguageNumber = 0;                   // 0 and 1 are German
};
#pragma pack(pop)
static_assert(sizeof(TGeneralSettings) == 165);
static_assert(offsetof(TGeneralSettings, ArcTolerance) == 27 && offsetof(TGeneralSettings, WorkMilliseconds) == 48 &&
              offsetof(TGeneralSettings, RampAngle) == 67 && offsetof(TGeneralSettings, ContourWise) == 103 &&
              offsetof(TGeneralSettings, OutlineWidth) == 119 && offsetof(TGeneralSettings, ApproachKind) == 146 &&
              offsetof(TGeneralSettings, LanguageNumber) == 163);

enum TViewOptions : uint8_t { ViewToolWidthAtDepth = 4, ViewContourOffsets = 8, ViewPathCheckMarks = 16 };
enum TStartOptions : uint8_t { HelpInEditorOn = 1, StartDialogOn = 2, PhotoNoticeShown = 4 };

#pragma pack(push, 1)
struct TPlateOptions {
    uint8_t display = 7;                          // 1 margin frame, 2 centre lines, 4 origin
    float left = 10, bottom = 11;                 // margins: above 0 percent of the plate, below 0 millimetres
    uint8_t reserved = 0;
    float right = 10, top = 9;
};

struct TViewSettings {                            // block 3
    float GridX = 0, GridY = 0;                   // 0: no grid
    uint8_t ArcResolution = 26;                   // steps of an arc, 3 to 80
    uint8_t CurveDivisions = 10;                  // lines for each piece of a curve, 2 to 80
    uint8_t DisplayFlags = 0;
    int16_t PictureContrast = 5;
    uint8_t SoundMode = 2;                        // 3 is silent
    TExtentsRecord Plate{{KindEmpty, 0, 0}, {KindEmpty, 100, 100}};   // the first kind says whether the work frame is shown
    TPlateOptions PlateOptions;
    uint16_t PaletteKind = 1006;
    uint8_t BackgroundKind = 2;
    float ToolRadiusMM = 0;                       // circle at the crosshair
    uint8_t CursorBoxHalf = 0;                    // pixels; also how near points catch the cursor
    int16_t SnapSource = -1;                      // -2 the selection, -1 the current layer, else a layer
    int16_t NumberOfLayers = 32;                  // 16 to 51
    uint8_t CrosshairPattern = 1;                 // 0 solid, 1 dotted, 2 none
    uint8_t MenuLayoutMode = 2;                   // a TMenuLayout
    char PrintFitsPage = 'J';
    char PrintFilled = 'N';                       // N outlines, J filled, B tool paths
    char PrintFrame = 'N', PrintTitle = 'N';
    float PrintMargin = 0;
    char PrintLayerColors = 'J';
    int16_t PrintPenWidth = 1;                    // device pixels
    int16_t PictureWidth = 1024, PictureHeight = 768, PictureQuality = 50;
    uint8_t ProjectionOn = 0;
    uint8_t ProtectPaths = 1, ProtectLines = 1;   // a change asks first
    uint8_t TransformSwitch = 1;
    uint8_t RulersOn = 1, LayerBarOn = 1;
    uint8_t ExitWithoutQuestion = 1;
    int16_t ReliefObjectLayer = 15;
    uint8_t reserved1 = 1;
    char reserved2 = 'L';
    float reserved3 = 10, reserved4 = 10;
    int16_t HelpNoteDelay = 10;                   // tenths of a second, 0: none
    uint8_t PointMarkers = 1;
    int16_t DosConversion = 1;
    uint8_t reserved5 = 2;
    int16_t ImportArcs = 1;
    int16_t WorkMode = 0;                         // which reduced menu is installed
    int16_t SimulationTrack = 0;                  // the tool's width in place of a line
    int16_t SimulationRapids = 0;
    int16_t reserved6 = 0;
    int16_t SimulationResolution2D = 2, SimulationSamples3D = 2;
    int16_t reserved7 = 2;
    int16_t SimulationLit = 0;
    int16_t ColorSchemeNumber = 9;
};

struct TOutputSettings {                          // block 69
    uint8_t PathOutputMode = 1;
    int16_t NewsPicture = 0;                      // the one that comes next
};

struct TLg1ExportOptions {                        // block 71
    uint8_t WithMoves = 0;
    float Lift = 1;
    uint8_t AskEachTime = 1;
};
#pragma pack(pop)
static_assert(sizeof(TViewSettings) == 126);
static_assert(offsetof(TViewSettings, PlateOptions) == 32 && offsetof(TViewSettings, NumberOfLayers) == 60 &&
              offsetof(TViewSettings, PrintPenWidth) == 73 && offsetof(TViewSettings, ReliefObjectLayer) == 88 &&
              offsetof(TViewSettings, WorkMode) == 108 && offsetof(TViewSettings, ColorSchemeNumber) == 124);
static_assert(sizeof(TOutputSettings) == 3 && sizeof(TLg1ExportOptions) == 6);

// --- what the main caption takes from the settings and work files ---
std::string_view WorkModeSuffix();                // " (label)"
std::string CurrentToolCaption();
struct TReliefCaption { std::string name, width, height; };
TReliefCaption ReliefCaptionInfo();
