#include "machining/rounded_offsets.h"

#include <initializer_list>

#include "paths/contours.h"
#include "paths/offset_clearing.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"

namespace {

TVectorArray OffsetInTurn(TVectorArray contours, std::initializer_list<float> distances, float roundingAngle)
{
    for (const float distance : distances)
        if (!contours.empty()) contours = OffsetBy(contours, distance, roundingAngle);
    return contours;
}

}  // namespace

TVectorArray OffsetAndReturn(const TVectorArray& contours, float distance, float roundingAngle)
{
    return OffsetInTurn(contours, {distance, -2 * distance}, roundingAngle);
}

TVectorArray RoundContoursEach(const TVectorArray& contours, float radius, float roundingAngle)
{
    constexpr int messageOpen = 1641;
    TVectorArray all;
    for (const auto& contour : SplitContours(contours)) {
        if (contour.size() < 4) continue;
        if (!SamePoint(contour.front(), contour.back())) {
            InfoBox(GetProgramText(messageOpen));
            Fail(ErrorAborted);
            return {};
        }
        const auto rounded = OffsetInTurn(contour, {-radius, 2 * radius, -radius}, roundingAngle);
        if (ErrorCode == ErrorNoData) ErrorCode = 0;         // too narrow: nothing is left of this one
        if (ErrorCode > 0) return {};
        Append(all, rounded);
    }
    return all;
}
