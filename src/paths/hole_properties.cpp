#include "paths/hole_properties.h"

#include <algorithm>
#include <vector>

#include "paths/contours.h"
#include "paths/cut_out_settings.h"
#include "paths/hole_dialogs.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/value_limits.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/element_classes.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int MessageSinkTooSmall = 1558, MessageOneOnly = 3924;

enum TSpiralVariant { SpiralWithCircle = 2, SpiralDrilling = 4 };

void TakeSnapshot() { TakeUndoSnapshot(); }

// --- cut-outs and pockets -------------------------------------------------------------------------

// So that the cutter runs on the wanted side. Contours too short to have a direction stay as they are.
TVectorArray TurnedForCutOut(const TVectorArray& records, bool outside)
{
    const auto starts = [](const TVectorArray& all) {
        return std::ranges::count_if(all, [](const auto& r) { return r.kind == KindContour || StartsGroupShape(r); });
    };
    const auto turned = OrientedContours(records);
    if (starts(turned) != starts(records)) return records;
    return outside ? ReversedContours(turned) : turned;
}

void ReplaceSelection(const TVectorArray& records)
{
    if (WriteVectorFile(SelectionFile, records)) ReturnSelectionToLayer();
}

void MarkSelection(TCutOutMark mark)
{
    auto records = ReadVectors(SelectionFile);
    if (!records) return;
    TakeSnapshot();
    if (mark == MarkInside || mark == MarkOutside) records = TurnedForCutOut(*records, mark == MarkOutside);
    for (auto& r : *records)
        if (r.kind == KindContour) r.z = float(mark);
    ReplaceSelection(*records);
}

bool LiesIn(const TPolygon& shape, const TPolygon& contour)
{
    constexpr double most = 0.999;            // of an area; nothing lies in itself
    const double area = std::abs(SignedArea(shape));
    return area < most * std::abs(SignedArea(contour)) && SignedArea(CommonArea({&shape, 1}, {&contour, 1})) > most * area;
}

// Each contour is cleared by itself, and that around an island would take the island away. A space that several enclose together stays.
bool HoldsIslands(TVectorArray records)
{
    PenUpPointsToStarts(records);
    const auto drawn = PolygonsOf(records), welded = PolygonsOf(WeldedContours(records));
    return std::ranges::any_of(welded, [&](const TPolygon& hole) {
        return SignedArea(hole) < 0 && std::ranges::any_of(drawn, [&](const TPolygon& contour) { return LiesIn(hole, contour); });
    });
}

void MarkAsPocket()
{
    auto records = ReadVectors(SelectionFile);
    if (!records) return;
    if (HoldsIslands(*records)) return InfoBox(GetProgramText(MessageOneOnly));
    TakeSnapshot();
    records = TurnedForCutOut(*records, false);
    if (AssignObjectProperty(*records, "TASCHE", "")) ReplaceSelection(*records);
}

// --- holes ----------------------------------------------------------------------------------------

struct THole {                                 // as the settings keep it: diameters and full angles
    float diameter = 0, pitch = 0, boreDepth = 0, sinkDiameter = 0, sinkAngle = 0;
};

std::string LineOfSelection()                  // of its first hole that has one
{
    auto records = ReadVectorFile(SelectionFile);
    PenUpPointsToStarts(records);
    for (size_t i = 0; i + 1 < records.size(); i++) {
        const auto &start = records[i], &point = records[i + 1];
        const bool single = start.kind == KindContour && point.kind == KindPoint && start.x == point.x && start.y == point.y &&
                            (i + 2 == records.size() || records[i + 2].kind == KindContour);
        if (const int number = single ? ObjectNumberOfZ(start.z) : NoObject; number != NoObject) return ReadObjectProperties(number);
    }
    return {};
}

std::string Fields(std::initializer_list<float> values)
{
    std::string text;
    for (const float value : values) text += (text.empty() ? "" : " ") + RealToText(8, 3, value);
    return text;
}

struct THoleKind {
    std::string_view code;
    int title;
    std::string_view picture;
    void (*read)(std::string_view values, THole& hole);                    // radii and half angles in the line
    std::vector<THoleValue> (*questions)(THole& hole);
    std::string (*write)(const THole& hole);
};

std::vector<THoleValue> SpiralQuestions(THole& hole)
{
    return {{GetProgramText(1424), hole.diameter}, {GetProgramText(1427), hole.pitch, 0.01f}};
}

void ReadSpiral(std::string_view values, THole& hole)
{
    hole.diameter = 2 * ParseNumber(values);
    hole.pitch = ParseNumber(values);
}

std::string SpiralValues(const THole& hole, TSpiralVariant variant)
{
    return RealToText(0, 3, hole.diameter / 2) + " " + RealToText(0, 3, hole.pitch) + " " + std::to_string(variant);
}

const THoleKind Drilling{
    "BOHRUN", 1397, "BohrungBild",
    [](std::string_view values, THole& hole) { hole.diameter = 2 * ParseNumber(values); },
    [](THole& hole) { return std::vector<THoleValue>{{GetProgramText(1424), hole.diameter}}; },
    [](const THole& hole) { return Fields({hole.diameter / 2}); },
};
const THoleKind SpiralWithCircleKind{"SPIRBO", 1399, "SpBohrBild", ReadSpiral, SpiralQuestions,
                                     [](const THole& hole) { return SpiralValues(hole, SpiralWithCircle); }};
const THoleKind SpiralDrillingKind{"SPIRBO", 1432, "SpBohrBild", ReadSpiral, SpiralQuestions,
                                   [](const THole& hole) { return SpiralValues(hole, SpiralDrilling); }};
const THoleKind Countersink{
    "SENKUN", 1403, "SenkungBild",
    [](std::string_view values, THole& hole) {
        hole.boreDepth = ParseNumber(values);
        hole.sinkDiameter = 2 * ParseNumber(values);
        hole.sinkAngle = 2 * ParseNumber(values);
        hole.diameter = 2 * ParseNumber(values);
    },
    [](THole& hole) {
        return std::vector<THoleValue>{{GetProgramText(1428), hole.boreDepth}, {GetProgramText(1429), hole.sinkDiameter, 0.1f},
                                       {GetProgramText(1430), hole.sinkAngle, 0, 180}, {GetProgramText(1424), hole.diameter}};
    },
    [](const THole& hole) { return Fields({hole.boreDepth, hole.sinkDiameter / 2, hole.sinkAngle / 2, hole.diameter / 2}); },
};

void KeepHoleWithinSink(THole& hole)
{
    constexpr float rim = 0.02f;
    if (hole.sinkDiameter > hole.diameter) return;
    hole.diameter = hole.sinkDiameter - rim;
    ErrorBox(MessageSinkTooSmall);
}

TVectorArray DotsAt(const TVectorArray& records)
{
    TVectorArray dots;
    for (const auto& centre : HoleCentres(records)) dots.insert(dots.end(), {{KindContour, centre.x, centre.y, 0}, centre});
    return dots;
}

bool AskForHole(const THoleKind& kind, const TVectorArray& elements, THole& hole)
{
    auto settings = GetParam(CutOutBlock);
    hole = {settings.HoleDiameter, settings.HelixPitch, settings.BoreDepth, settings.SinkDiameter, settings.SinkAngle};
    if (const float drawn = DrawnDiameter(elements); drawn > 0) (&kind == &Countersink ? hole.sinkDiameter : hole.diameter) = drawn;
    if (const auto line = LineOfSelection(); line.starts_with(kind.code)) kind.read(PropertyValues(line, kind.code), hole);
    if (hole.sinkAngle == 0) hole.sinkAngle = 90;
    int toolOfLayer = -1, layer = CurrentLayer;
    if (!RunHoleOperationWindow(GetProgramText(kind.title), {std::string(kind.picture), 80, 64}, toolOfLayer, layer, kind.questions(hole))) return false;
    if (&kind == &Countersink) KeepHoleWithinSink(hole);
    settings.HoleDiameter = hole.diameter, settings.HelixPitch = hole.pitch;
    settings.BoreDepth = hole.boreDepth, settings.SinkDiameter = hole.sinkDiameter, settings.SinkAngle = hole.sinkAngle;
    PutParam(CutOutBlock, settings);
    return true;
}

void EditHoleProperty(const THoleKind& kind)
{
    auto records = ReadVectors(SelectionFile);
    if (!records) return;
    PenUpPointsToStarts(*records);            // a group of circles becomes as many holes
    THole hole;
    if (!AskForHole(kind, *records, hole)) return (void)ReturnSelectionToLayer();
    auto centres = DotsAt(*records);
    TakeSnapshot();
    if (!AssignObjectProperty(centres, kind.code, kind.write(hole))) return;
    ReplaceSelection(centres);
    RedrawInMode(ModeDrawing);
}

// --- the menu -------------------------------------------------------------------------------------

struct TProperty {
    int text;
    std::string_view icon;
    int classes;                               // of the elements that can have it; 0: all
    bool (*isSet)(int object, std::string_view line);
    void (*set)();
};

template <TCutOutMark Mark>
bool HasMark(int object, std::string_view) { return object == Mark; }
template <TSpiralVariant Variant>
bool IsSpiral(int, std::string_view line)
{
    auto values = PropertyValues(line, "SPIRBO");
    ParseNumber(values), ParseNumber(values);
    return ParseNumber(values) == float(Variant);
}

const TProperty Properties[] = {
    {1406, "AusbrIn", ClosedContours, HasMark<MarkInside>, [] { MarkSelection(MarkInside); }},
    {1407, "AusbrAu", ClosedContours, HasMark<MarkOutside>, [] { MarkSelection(MarkOutside); }},
    {1408, "Tasche", ClosedContours, [](int, std::string_view line) { return line.starts_with("TASCHE"); }, MarkAsPocket},
    {6179, "STUETZPNKT", ClosedContours | OpenPaths, HasMark<MarkAsPath>, [] { MarkSelection(MarkAsPath); }},
    {1397, "Bohrung", 0, [](int, std::string_view line) { return line.starts_with("BOHRUN"); }, [] { EditHoleProperty(Drilling); }},
    {1432, "Spiralbohr", 0, IsSpiral<SpiralDrilling>, [] { EditHoleProperty(SpiralDrillingKind); }},
    {1399, "Spiralbohr", 0, IsSpiral<SpiralWithCircle>, [] { EditHoleProperty(SpiralWithCircleKind); }},
    {1403, "Senkung", 0, [](int, std::string_view line) { return line.starts_with("SENKUN"); }, [] { EditHoleProperty(Countersink); }},
    {1409, "AusbrKein", 0, HasMark<NoMark>, [] { MarkSelection(NoMark); }},
    {1456, "Parameter", 0, [](int, std::string_view) { return true; }, EditHoleSettings},
};

int ChooseProperty(const TElementClasses& elements)
{
    constexpr int isSet = 1, isNotSet = 2, notSuitable = 3;
    const auto line = elements.Object > 0 ? ReadObjectProperties(elements.Object) : "";
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(1405),
                          .PictureName = "FraesEigenschaft", .PictureWidth = 60, .PictureHeight = 60};
    for (const auto& p : Properties) {
        const bool suitable = p.classes == 0 || (p.classes & elements.Classes) != 0;
        menu.Entries.push_back({GetProgramText(p.text), std::string(p.icon),
            !suitable ? notSuitable : p.isSet(elements.Object, line) ? isSet : isNotSet});
    }
    for (int hint = 2205; hint <= 2209; hint++) menu.HintLines.push_back(GetProgramText(hint));
    return ShowPopupMenu(menu);
}

}  // namespace

void EditMachiningProperty()
{
    if (!RequireSelection()) return;
    const auto elements = ClassifyPathElements(SelectionFile, LinesAreUnsuitable);
    if (elements.Classes == 0) TellUnsuitable();
    const int chosen = elements.Classes == 0 ? 0 : ChooseProperty(elements);
    if (chosen <= 0) return EnableSearchMarks();
    const auto& property = Properties[chosen - 1];
    if (property.classes == ClosedContours && elements.Classes != ClosedContours) return ErrorBox(MessageNotClosed);
    property.set();
}

THoleOperation HoleOperationOfElement(float startZ, const TObjectLines& lines)
{
    const auto found = lines.find(ObjectNumberOfZ(startZ));
    const int kind = found == lines.end() ? ObjectNone : KindOfPropertyLine(found->second);
    if (kind == ObjectNone || kind > ObjectPocket) return {};
    THoleOperation operation{kind};
    auto values = std::string_view(found->second).substr(6);
    for (float& value : operation.Values) value = ParseNumber(values);
    return operation;
}

bool HasHoles(const TVectorArray& elements)
{
    const auto isObject = [](const TVectorRecord& r) { return r.kind == KindContour && ObjectNumberOfZ(r.z) != NoObject; };
    if (std::ranges::none_of(elements, isObject)) return false;
    const auto lines = ReadAllObjectProperties();
    return std::ranges::any_of(elements, [&](const TVectorRecord& r) {
        const int kind = isObject(r) ? HoleOperationOfElement(r.z, lines).Kind : ObjectNone;
        return kind != ObjectNone && kind != ObjectPocket;
    });
}

bool HoleWithinLimits(const THoleOperation& hole)
{
    constexpr float length = 1000, radius = length / 2;
    const auto& v = hole.Values;
    switch (hole.Kind) {
    case ObjectDrilling: return AllWithin({{v[0], 0, radius}});
    case ObjectSpiralDrilling: return AllWithin({{v[0], 0, radius}, {v[1], 0.01f, length}});
    case ObjectCountersink: return AllWithin({{v[0], 0, length}, {v[1], 0, radius}, {v[2], 0, 90}, {v[3], 0, radius}});
    default: return true;
    }
}
