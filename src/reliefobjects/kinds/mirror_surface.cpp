// The mirror surface: inside its contours the height follows a profile by the distance from them.
#include "relief/gap_filling.h"
#include "reliefobjects/kernels/distance_fill.h"
#include "reliefobjects/kinds/last_values.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"

namespace {

constexpr int MostColumnSteps = 9, MostPasses = 5;

std::vector<TRowChoice> Methods()
{
    std::vector<TRowChoice> methods{{DistanceNearest, 6016, "1_SPMETHODE00"}};
    static constexpr struct { std::string_view icon; int state = 257; } blends[] = {
        {"1_SPMETHODE01", 258}, {"1_SPMETHODE02", 258}, {"1_SPMETHODE03", 258}, {"1_SPMETHODE04"},
        {"1_SPMETHODE05"}, {"1_SPMETHODE06"}, {"1_SPMETHODE07", 258}, {"1_SPMETHODE08", 258},
    };
    for (int n = 1; const auto& blend : blends) {
        methods.push_back({DistanceAveraged + 16 * n, GetProgramText(2713) + ' ' + std::to_string(n), blend.icon, blend.state});
        n++;
    }
    methods.push_back({DistanceToCorners, 2640, "1_SPMETHODE09"});
    return methods;
}

struct TMirrorSurfaceObject : TReliefObject {
    TMirrorSurfaceObject() : TReliefObject(ObjectMirrorSurface) {}

    std::string profile;
    int interpolation = 2, smoothing = 0, method = DistanceNearest, around = 0;
    float baseHeight = 0, scaleZ = 1, scaleX = 1;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        line.Byte(combineMode);
        line.Byte(interpolation);
        line.Number(baseHeight);
        line.Byte(smoothing);
        line.Byte(method);
        line.Number(scaleZ);
        line.Number(scaleX);
        line.Byte(around);
        for (float* scale : {&scaleZ, &scaleX}) *scale = *scale == 0 ? 1 : std::clamp(*scale, 0.01f, 100.0f);
        interpolation = std::clamp(interpolation, 1, MostColumnSteps);
        smoothing = std::min(smoothing, MostPasses);
    }

    bool Begin() override
    {
        const auto last = GetParam(MirrorSurfaceBlock);
        baseHeight = last.BaseHeight;
        scaleZ = last.ScaleZ;
        scaleX = last.ScaleX;
        combineMode = last.CombineMode & ~CombineInactive;
        interpolation = last.Interpolation;
        method = last.Method;
        smoothing = last.Smoothing;
        around = last.Around;
        return true;
    }

    bool Store() override
    {
        PutParam(MirrorSurfaceBlock, TMirrorSurfaceValues{baseHeight, scaleZ, scaleX, uint8_t(combineMode), uint8_t(interpolation),
                                              uint8_t(method), uint8_t(smoothing), uint8_t(around)});
        return TReliefObject::Store();
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileMirror),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Interpolation(interpolation, MostColumnSteps),
            ObjectRow::Smoothing(smoothing),
            ObjectRow::Menu(1030, "", method, Methods()),
            ObjectRow::Number(GetProgramText(712) + " Z", "1_VTRSKALZ32", scaleZ, {0.01f, 10, 0.1f}),
            ObjectRow::Number(GetProgramText(712) + " X", "1_VTRSKALX32", scaleX, {0.01f, 10, 0.1f}),
            ObjectRow::Surround(around),
            ObjectRow::CombineMode(combineMode, OfferScale | OfferPressIn),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile, scaleX, scaleZ);
        if (!table || !FillContoursByDistance(grid, contours, *table, {method, baseHeight, interpolation, around == 1})) return false;
        for (int pass = 0; pass < smoothing; pass++) SmoothReliefGrid7(grid, smoothing);
        return true;
    }

    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewMirrorSurfaceObject() { return std::make_unique<TMirrorSurfaceObject>(); }
