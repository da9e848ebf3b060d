// The commands that tests give, by their numbers in menus and bars. Those that the program speaks of, too, are in current_command.h.
#pragma once
#include "services/current_command.h"

namespace Given {                              // the program has some of these words for other things

enum TCommand : int {
    // files
    NewSign = 37, NewDrawing = 38, OpenDrawing = 3011, SaveDrawingAs = 3114, ExportToLaser = 3115, OutputToSeveral = 3186, SaveWholeProject = 3195,
    OutputAgain = 3196, TiledOutput = 3197, Output = 3198, OutputToMachine = 3200, ThroughConverter = 3316,

    // drawing
    DropContour = 90, DropPoint = 91, ClickedPoints = 93, DrillMarks = 94, Splines = 95, Ellipses = 96, EllipsesInBox = 97, ArcsThroughPoints = 98,
    TangentArcs = 99, Circles = 100, CirclesByDiameter = 101, NewStart = 102, NextPoint = 103, TypedPoints = 105, StraightLines = 106, FreehandLines = 107,
    CloseDrawnContour = 108, PolygonByCorner = 109, PolygonBySide = 110, StarByCorner = 111, StarBySide = 112, StartAtOffset = 113, LineToOffset = 114,
    LineOfLength = 116, LineInSteps = 117, Rectangles = 118, RectangleByCentre = 119, CentredRectangle = 120, RectangleBySize = 121, Stars = 122,
    Polylines = 123, PointsWithDepth = 131, PolygonsAndStars = 132, ArcByValues = 133, ArcByRadius = 134, GraphicText = 1383, BackgroundPicture = 1113,

    // the same, kept as one record or a few
    ArcAsRecords = 221, ArcToAngleAsRecords = 222, ArcOfHeightAsRecords = 223, CirclesAsRecords = 227, RectanglesAsRecords = 233, EllipsesAsRecords = 234,
    EllipsesInBoxAsRecords = 235,

    // selections and layouts
    LayoutFunctions = 26, SelectAll = 43, ReverseLines = 55, CopiesInRow = 57, SplitAtCrossings = 59, MirrorAtEdge = 60, MirrorAtLine = 61, TurnSelected = 62,
    SlantSelected = 63, MoveSelected = 67, CopySelected = 68, DeleteSelected = 69, OutlineSelected = 71, ToOtherLayer = 75, SaveSelected = 77,
    MergeShapes = 84, Deselect = 410, CutToClipboard = 414, CopyToClipboard = 415, PasteClipboardHere = 416, NestOnPlate = 663, InsertFile = 799,

    // single contours
    MeasureOneDistance = 600, MeasureDistances = 601, MeasureToThePlate = 606, StartElsewhere = 607, PutCurves = 611, AlignPoints = 612, DeletePoints = 613,
    PutLines = 614, PutArcs = 616, InsertPoints = 617, ShiftPoints = 618, DeleteLines = 619, ToDrillHole = 622, GiveDepths = 627, DashStyles = 628,
    ConnectEnds = 629, RoundCorners = 630, DivideContours = 631, ConnectLines = 637, ExtendContours = 638, OpenAtPoint = 639, DeleteClicked = 640,
    SharpenCorners = 641, StraightenLines = 642, TrimToCrossing = 660, ParallelsAndCorners = 698,

    // paths
    Hatching = 50, DepthPasses = 83, SortPaths = 645, MillPath = 700, MillSelected = 701, MillLayer = 702, RadiusCorrection = 705, SlopeInDepth = 707,
    Inlays = 709, LaserHatch = 710, LinesToContours = 712, InlayClearing = 713, BevelledEdges = 714, TurnOnLathe = 796, MillContour = 797, AsDrawn = 798,
    DrillRow = 801, Rhinestones = 803, DrillPatterns = 804, LeadIn = 853, HoldingTabs = 854, ClearPlate = 855, MachiningProperty = 856, Holes = 857,
    PathList = 858, Trochoids = 862, Simulation = 1003, PathsIn3D = 1202, OptimisePaths = 8800, RepairContours = 8803, ConnectPaths = 8804,

    // signs, texts, scales
    SignWizard = 1318, AutomaticSign = 1319, FontOfText = 1320, HeightOfText = 1322, WidthOfText = 1324, MarkTexts = 1353, MoveTexts = 1358,
    TextsToVectors = 1367, AlignTexts = 1368, SerialSigns = 1381, TextList = 1384, PlaceScale = 1510, ScaleLength = 1511, ScaleLevel = 1517, CreateScale = 1529,
    ScaleNumbers = 1530, ScaleText = 1344, Scale = 9912, RoundScale = 9913, ScaleTexts = 9914,

    // fonts
    LoadLetter = 8974, StoreLetter = 8975, ShiftLetter = 8976, LetterWidth = 8977, MoveLetters = 8980, TransformLetters = 8995, LetterClipboard = 8996,
    FontEditors = 9911,

    // reliefs
    RedoRelief = 1701, UndoReliefStep = 1702, MirrorOrTurnRelief = 1738, OpenRelief = 1751, MillRelief = 1757, SliceRelief = 1759, MillInPasses = 1760,
    PassContours = 1761, ReliefOutline = 1778, RemoveSlope = 1779, FinishRelief = 1787, ReliefWizard = 9915, ReliefOfDrawing = 9944, ReliefEditor = 9945,
    PaintRelief = 9948, MillStl = 6005, ProjectDrawing = 8762, ScaleProjection = 8765, MoveProjection = 8767, CentreProjection = 8768, LoadProjection = 8769,
    Projections = 8795,

    // relief objects
    NewLineGradient = 1717, NewSlope = 1721, NewMirrorSurface = 1722, NewBorderPlane = 1723, NewLine = 1724, NewLineBalance = 1725, NewSurface = 1726,
    NewEllipse = 1727, NewGradient = 1728, NewCylinder = 1729, EditObject = 1730, RecalculateObjects = 1731, DeleteObjects = 1732, OrderObjects = 1733,
    BrowseObjects = 1734, MoveObject = 1737, NewLineEngraving = 1743, ContoursOfObjects = 1768, NewMirrorApex = 1770, CopyAsVectors = 1772,
    NewSmoothing = 1773, ExchangeVectors = 1775, NewFourPointSlope = 1777, NewCharacterProjection = 1800, NewLayerInsert = 1804, NewSurface3D = 1805,
    NewPolyradius = 1807, NewPolylineBalance = 1809, NewBallSurface = 1811, NewLine3D = 1812, NewPatternInContour = 1816, NewWeave = 1817,
    NewGuideCurves = 1820, SpecialForms = 1822, NewWall = 1824,

    // the other modules
    PhotoProgram = 1703, LoadImage = 1755, RasterCut = 1763, Photo = 9923,
    MillStamp = 2010, StampAsDrawn = 2013, PathsToLayer = 3123, Stamps = 9929,
    MachineTypes = 3208, StartMachine = 3224, RunOnScreen = 3226,
    ScanToOutlines = 8002, ScannerAndPictures = 8202, ScanPen = 8210, ClearScanBox = 8212, FillScanPolygon = 8219, Scanner = 9917,
    BackToDrawing = 9900, ModuleOutput = 9926,
};

}  // namespace Given

using namespace Given;
