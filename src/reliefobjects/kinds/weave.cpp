// The weave and the weave line: a profile runs along a path as a thread that rises and sinks.
#include "edit/guide_lines.h"
#include "relief/dialog/point_markers.h"
#include "relief/dialog/selection_vectors.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/weave_threads.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "ui/drawing.h"

namespace {

constexpr int TextInvalid = 1610, TextOnlyOne = 3924, TextFlatProfile = 4951, TextTooShort = 4952, TextManyCrossings = 4954, TextNoRamps = 4955;
constexpr int ColorOfPoint = ColorRed;
constexpr float LowestThread = 0.0002f;

struct TThreadObject : TReliefObject {
    explicit TThreadObject(TObjectKind objectKind) : TReliefObject(objectKind, CombineMax) {}

    std::string profile;
    float baseHeight = 0;

    virtual bool NeedsSinglePath() const = 0;
    virtual std::optional<TVectorArray> Thread(std::span<const TMeasuredPath> paths, float threadHeight) = 0;      // none: refused or stopped

    bool Begin() override                     // a group counts as one
    {
        if (!SelectionHasSeveralElements()) return true;
        InfoBox(GetProgramText(TextOnlyOne));
        return false;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        const float threadHeight = table->samples.front();
        if (!(table->length > 0 && threadHeight >= LowestThread)) return Refuse(GetProgramText(TextFlatProfile));
        const auto paths = MeasurePaths(contours);
        if (paths.empty()) return Refuse(GetProgramText(TextTooShort));
        if (paths.size() > 1 && NeedsSinglePath()) return Refuse(GetProgramText(TextOnlyOne));
        const auto thread = Thread(paths, threadHeight);
        return thread && SweepPolylines(grid, {.profile = *table, .baseHeight = baseHeight}, *thread);
    }

    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

struct TWeaveObject : TThreadObject {
    TWeaveObject() : TThreadObject(ObjectWeave) {}

    TWeave weave;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        for (int* value : {&weave.crossingMode, &weave.crossingShape, &weave.order}) line.Whole(*value);
        for (float* value : {&weave.pointX, &weave.pointY, &weave.crossHeight, &weave.crossWidth, &weave.innerWidth, &weave.runOutLength}) line.Number(*value);
        line.Whole(weave.runOutShape);
        line.Whole(weave.runOut);
        line.Number(baseHeight);
        line.Byte(combineMode);
    }

    TVectorRecord CrossingPoint() const { return {KindPoint, weave.pointX, weave.pointY}; }

    void EditCrossingPoint()
    {
        auto point = CrossingPoint();
        if (!EditMarkedPoint(point, 0, SnapSelection)) return;
        weave.pointX = point.x;
        weave.pointY = point.y;
    }

    TObjectRows Rows() override
    {
        const bool crosses = weave.crossingMode != CrossingsNone, runsOut = weave.runOut != RunOutNone;
        const TRowChoice linear{RampLinear, 2555, "RelLLin"}, cubic{RampCubic, 3418, "RelLCUBIC"};
        std::vector runOutShapes{linear, cubic};
        if (weave.runOutShape != RampLinear && weave.runOutShape != RampCubic) runOutShapes.insert(runOutShapes.begin(), {RampNone, 3414, "RelSprung"});
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::Cycle(3416, "_RELKREUZFORM", weave.crossingMode,
                             {{CrossingsNone, 3414}, {CrossingInMiddle, 3415}, {CrossingAtPoint, 2926}, {CrossingsAll, 3416}, {CrossingsFlowing, 3417}}),
            ObjectRow::Cycle(3425, "", weave.crossingShape, {{RampNone, 101, "RelSprung"}, linear, cubic}).onlyIf(crosses),
            ObjectRow::Cycle(3426, "_RELKREUZFORM", weave.order, {{FirstOver, 3419}, {FirstUnder, 3420}, {OverThenUnder, 3421}, {UnderThenOver, 3422}})
                .onlyIf(crosses),
            ObjectRow::Number(3427, "_RELQUERHOEHE", weave.crossHeight, {1.01f, 3, 0.1f}).onlyIf(crosses),
            ObjectRow::Number(3428, "_RELQUERBREITE", weave.crossWidth, {0.1f, 1000, 0.5f}).onlyIf(crosses && weave.crossingMode != CrossingsFlowing),
            ObjectRow::Number(3413, "_RELQUERINNEN", weave.innerWidth, {0.05f, 500, 0.5f}).onlyIf(crosses),
            ObjectRow::Action(3429, "PPosEingabe", [this] { EditCrossingPoint(); }).onlyIf(weave.crossingMode == CrossingAtPoint),
            ObjectRow::Cycle(3430, "_RELAUSLAUFEND", weave.runOut, {{RunOutNone, 3414}, {RunOutAtStart, 2040}, {RunOutAtEnd, 601}, {RunOutAtBoth, 3423}}),
            ObjectRow::Cycle(3431, "", weave.runOutShape, runOutShapes).onlyIf(runsOut),
            ObjectRow::Number(3432, "_RELAUSLAUFLEN", weave.runOutLength, {0.05f, 500, 0.5f}).onlyIf(runsOut),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Check() override
    {
        if (weave.crossingMode != CrossingsNone || weave.runOut != RunOutNone) return true;
        InfoBox(GetProgramText(TextInvalid));
        return false;
    }

    bool NeedsSinglePath() const override { return weave.crossingMode == CrossingInMiddle; }

    std::optional<TVectorArray> Thread(std::span<const TMeasuredPath> paths, float threadHeight) override
    {
        auto thread = BuildWeaveThread(paths, weave, threadHeight);
        if (!thread && ErrorCode == 0) Refuse(GetProgramText(TextManyCrossings));
        return thread;
    }

    void Moved(const TPlaneMap& map) override
    {
        auto point = CrossingPoint();
        map.apply(point);
        weave.pointX = point.x;
        weave.pointY = point.y;
    }

    void DrawMarks() const override
    {
        if (weave.crossingMode == CrossingAtPoint) DrawNumberedMarker(CrossingPoint(), ColorOfPoint, 0, 0);
    }
};

struct TWeaveLineObject : TThreadObject {
    TWeaveLineObject() : TThreadObject(ObjectWeaveAlongLine) {}

    TWeaveLine swing;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        for (float* value : {&swing.innerLength, &swing.startTransition, &swing.startHeight, &swing.middle, &swing.middleHeight,
                             &swing.endTransition, &swing.endHeight, &baseHeight})
            line.Number(*value);
        line.Byte(combineMode);
    }

    TObjectRows Rows() override
    {
        constexpr TValueRange factor{0, 10, 0.1f}, share{0, 1, 0.1f};
        const std::string height = GetProgramText(3411), transition = GetProgramText(3412);
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::Number(height + " A", "_RWHOEHEA", swing.startHeight, factor),
            ObjectRow::Number(transition + " A", "_RWUBERGA", swing.startTransition, share),
            ObjectRow::Number(height + " M", "_RWHOEHEM", swing.middleHeight, factor),
            ObjectRow::Number(transition + " M", "_RWUEBERM", swing.middle, share),
            ObjectRow::Number(height + " E", "_RWHOEHEE", swing.endHeight, factor),
            ObjectRow::Number(transition + " E", "_RWUEBERE", swing.endTransition, share),
            ObjectRow::Number(3413, "_RELQUERINNEN", swing.innerLength, {0, 1000, 0.1f}),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool NeedsSinglePath() const override { return true; }

    std::optional<TVectorArray> Thread(std::span<const TMeasuredPath> paths, float threadHeight) override
    {
        auto thread = BuildWeaveLineThread(paths.front(), swing, threadHeight);
        if (!thread) Refuse(GetProgramText(TextNoRamps));
        return thread;
    }
};

}  // namespace

std::unique_ptr<TReliefObject> NewWeaveObject() { return std::make_unique<TWeaveObject>(); }
std::unique_ptr<TReliefObject> NewWeaveAlongLineObject() { return std::make_unique<TWeaveLineObject>(); }
