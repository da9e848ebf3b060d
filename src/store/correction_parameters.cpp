#include "store/correction_parameters.h"

#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

bool EditPage(TCorrectionParams& params, const TParamDialogOptions& options)
{
    using T = TCorrectionParams;
    return EditSettings(params, 514, {
        {515,  &T::RoundingAngle,  Row::Number(5, 180, 0, 3)},
        {516,  &T::OutlineAngle,   Row::Number(5, 180, 0, 3)},
        {517,  &T::Side,           Row::YesNo()},
        {518,  &T::Overlap1,       Row::Number(0, 90, 0, 2)},
        {519,  &T::Overlap2,       Row::Number(0, 90, 0, 2)},
        {2839, &T::Preparation,    Row::Choice({"50", "100", "200", "500", 269, "999999"})},
        {1521, &T::CrossingCheck,  Row::YesNo()},
        {2225, &T::Tiling,         Row::Choice({101, 2482, 2483})},
        {2484, &T::StartMode,      Row::Choice({2783, 2784, 2785})},
        {1522, &T::ClearingFirst,  Row::YesNo()},
        {1929, &T::IgnoreDistance, Row::YesNo()},
        {1866, &T::SortClearing,   Row::YesNo()},
        {2449, &T::JoinClearing,   Row::YesNo()},
        {2618, &T::RoundClearing,  Row::YesNo()},
    }, options);
}

// Joined clearing can neither be sorted anew nor have round corners. False: the user wants to choose again.
bool SettleClearing(TCorrectionParams& params)
{
    if (params.SortClearing && params.JoinClearing) {
        if (!AskYesNo(TextLines({1505, 2450, 2451, 2452, 2453}))) return false;
        params.SortClearing = 0;
    }
    if (params.JoinClearing && params.RoundClearing) {
        InfoBox(TextLines({3877, 3878, 2452}));
        params.RoundClearing = 0;
    }
    return true;
}

}  // namespace

void EditCorrectionParameters(int position, bool closesOnClickOutside)
{
    const TParamDialogOptions options{.Position = TDialogPosition(position), .Dimmed = false, .ClosesOnClickOutside = closesOnClickOutside};
    auto params = GetParam(CorrectionBlock);
    do {
        if (!EditPage(params, options)) return;
    } while (!SettleClearing(params));
    PutParam(CorrectionBlock, params);
    LogCorrectionParameters();
}

void LogCorrectionParameters()
{
    const auto params = GetParam(CorrectionBlock);
    const auto real = [](float value) { return RealToText(0, 3, value); };
    const auto flag = [](int value) { return value ? "1" : "0"; };
    LogError(9803, "AKor A2=" + real(params.RoundingAngle) + " A3=" + real(params.OutlineAngle) + " GL=" + flag(params.Side) +
                       std::string(" ÜZ="_t) + real(params.Overlap1) + std::string(" ÜO="_t) + real(params.Overlap2));
    LogError(9804, std::string("AKor DC=") + flag(params.CrossingCheck) + " AZ=" + flag(params.ClearingFirst) + " AV=" + flag(params.IgnoreDistance) +
                       " AN=" + flag(params.SortClearing) + " PN=" + std::to_string(params.Preparation) + " BL=" + std::to_string(params.Tiling) +
                       " SI=" + std::to_string(params.StartMode));
}
