#include "post/dialect_settings.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "post/dialect_chooser.h"
#include "post/dialects.h"
#include "post/output_files.h"
#include "post/program_end.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

// --- the options of one dialect ------------------------------------------------------------------

// What the lines of the page edit: the dialect's own record and the settings of all, side by side.
struct TDialectOptions : TDinIsoSettings, TDinIsoDialectRecord {
    float rotaryThousandths = 1000;           // IselRotaryScale
};
using S = TDinIsoSettings;
using R = TDinIsoDialectRecord;
using TOptionRow = TSettingsRow<TDialectOptions>;

struct TOptionLine {
    TDialects dialects;
    TOptionRow row;
};

constexpr TDialects WithoutOptions{74, 75, 101, 102, 103}, ChoosesToolOrManual{25, 81, 113}, AngleAxes{39, 108};

std::vector<TOptionRow> CommonLines(int dialect)
{
    if (ChoosesToolOrManual.Has(dialect)) return {{946, &R::ToolChangeStyle, Row::Choice({3475, 1580})}};
    return {{946, &R::ToolChangeStyle, Row::Choice({"M6", "M66", 1862, "M00"})}};
}

std::vector<TOptionLine> OptionLines()
{
    const auto yesNo = Row::Choice({100, 101});
    const auto offsets = Row::Choice({"G54", "G55", "G56", "G57", "G58", "G59", 269});
    const auto centre = Row::Choice({336, 337}), coolant = Row::Choice({"M8", "M7"}), end = Row::Choice({"M30", "M99"});
    const auto caption = [](int text, const char* rest) { return GetProgramText(text) + rest; };
    return {
        {{0, 25, 81, 113}, {3292, &R::HeaderCommentChoice, yesNo}},
        {{0}, {3746, &S::IsoStartLine, Row::Text(16)}},
        {{0, 41, 58, 107}, {3139, &S::ArcCentreMode, centre}},
        {{0}, {3747, &S::IsoEndLine, Row::Text(16)}},
        {{0}, {600, &S::IsoExtension, Row::Text(3)}},
        {{5}, {3023, &R::DwellSeconds, Row::Number(0, 60, 1)}},
        {{5}, {1807, &S::KuhlmannZOffset, Row::Number(-1000, 1000)}},
        {{5, 81}, {3024, &R::CompensationChoice, Row::Choice({269, "G41", "G42"})}},
        {{9, 106}, {4023, &TDialectOptions::rotaryThousandths, Row::Number(100, 100000, 0)}},
        {{37}, {3340, &R::FeedVariablesChoice, yesNo}},
        {{55, 97}, {2528, &S::ProgramNumber, Row::Whole(1, 999, 3)}},
        {{57}, {921, &R::AuxM50, Row::YesNo()}},
        {{57}, {922, &R::AuxM52, Row::YesNo()}},
        {{77, 120}, {3949, &S::ToolMeasurement, Row::Choice({"Laser", 5359, 269})}},
        {{7, 55, 77, 120}, {3118, &S::CoolantKind, coolant}},
        {{88}, {3118, &S::CoolantKind, Row::Choice({"M8", "M7", "M50"})}},
        {{7}, {3879, &S::CycleFeed, Row::Number(0, 99.999f)}},
        {{55}, {3275, &S::NcMindSwitch, Row::YesNo()}},
        {{55}, {3483, &S::NcMindOption, Row::YesNo()}},
        {{37, 126}, {caption(3950, " G54..G59"), &S::WorkOffset, offsets}},
        {{77, 120}, {caption(3950, " G54/G59"), &S::WorkOffset, Row::Choice({"G59 P3", ";G59 P3", "G54 P1"})}},
        {{37, 77, 120}, {caption(3747, " M30/M99"), &S::ProgramEndChoice, end}},
        {{86}, {"ToolCompens.G43", &R::G43Choice, yesNo}},
    };
}

std::vector<TOptionRow> OptionPage(int dialect)
{
    auto rows = CommonLines(dialect);
    if (dialect == 100) return rows;
    if (AngleAxes.Has(dialect)) {
        rows.push_back({2835, &R::FirstAngleFactor, Row::Number(-1, 1)});
        rows.push_back({2836, &R::SecondAngleFactor, Row::Number(-1, 1)});
        return rows;
    }
    rows.push_back({1863, &R::AxisLetterChoice, Row::Choice({"A", "B", "C", 269})});
    rows.push_back({2015, &R::RotaryAxisChoice, Row::Choice({"X", "Y", 269})});
    for (const auto& line : OptionLines())
        if (line.dialects.Has(dialect)) rows.push_back(line.row);
    return rows;
}

void EditDialectOptions(TDinIsoSettings& settings)
{
    constexpr uint8_t noAxis = 3;
    const int dialect = settings.StoredDialect;
    if (WithoutOptions.Has(dialect)) return;
    TDialectOptions options{settings, settings.DialectRecords[dialect], settings.IselRotaryScale * 1000};
    if (options.RotaryAxisChoice == 0) options.RotaryAxisChoice = 2;
    const uint8_t storedAxis = options.RotaryAxisChoice;      // 60 has a fourth value for none
    options.RotaryAxisChoice = std::min(storedAxis, noAxis);
    if (options.ToolMeasurement < 1) options.ToolMeasurement = 1;
    if (dialect == 126) options.WorkOffset = uint8_t(std::clamp<int>(options.WorkOffset, 1, 7));

    const THelpAbout help(AngleAxes.Has(dialect) ? 7805 : 7800);
    if (!EditSettings(options, 1864, OptionPage(dialect))) return;
    options.FirstAngleFactor = std::copysign(1.0f, options.FirstAngleFactor);      // signs
    options.SecondAngleFactor = std::copysign(1.0f, options.SecondAngleFactor);
    options.IselRotaryScale = options.rotaryThousandths / 1000;
    if (options.RotaryAxisChoice == noAxis) options.RotaryAxisChoice = std::max(storedAxis, noAxis);
    settings = options;
    settings.DialectRecords[dialect] = options;
}

// --- the dialog ----------------------------------------------------------------------------------

struct TSettingsPage : TDinIsoSettings {
    int numbering = 1;                         // NumberingMode counts from 0
};

std::string NameWithExtension(const TDinIsoSettings& settings, int dialect)
{
    return DialectName(settings, dialect) + "  " + NcFileExtension(settings, dialect);
}

TParamDialogResult EditPage(TSettingsPage& page)
{
    using P = TSettingsPage;
    const bool hasCylinder = page.DialectRecords[page.StoredDialect].AngleAxesOn != 1;
    if (!hasCylinder) page.CylinderDiameter = 0;
    const auto name = [&](int dialect) { return NameWithExtension(page, dialect); };
    const auto choose = [](int dialect) {
        const int chosen = RunDialectChooser();
        return chosen < 0 ? dialect : chosen;
    };
    const std::vector<TDialogButton> buttons = {
        {GetProgramText(2832), "Parameter", LeaveF4, [&](int) { EditDialectOptions(page); }},
        {GetProgramText(192), "OK", LeaveAccept},
        {GetProgramText(TextCancel), "ABBRUCH", LeaveCancel},
    };
    auto diameter = Row::Number(-999.999f, 999.999f, 3, 9);
    diameter.Item.Kind = hasCylinder ? 'Z' : 'G';       // one that is left from the last job would turn every Y into an angle
    const auto position = Row::Number(-9999.999f, 9999.999f, 3, 9);
    auto end = position;
    if (!HasParkMove(page.StoredDialect)) end.Item.Kind = 'G';
    return EditSettings(page, MachiningTitle(2833), {
        {5358, &S::StoredDialect, Row::Picked(name, choose, 28)},
        {6432, &S::StartX, position},
        {229, &S::StartY, position},
        {222, &S::CylinderDiameter, diameter},
        {573, &S::CoolantOn, Row::YesNo()},
        {220, &S::EndPositionX, end},
        {221, &S::EndPositionY, end},
        {227, &S::SafeHeight, Row::Number(0, 9999.999f, 3, 9)},
        {329, &P::numbering, Row::Choice({269, "1,2,3,...", "G0:1,2,..", "10,20,...", "TOOL:1,2."}, 9)},
        {980, &S::SisterToolOffset, Row::Whole(0, 1000, 9)},
    }, {.Position = DialogRight, .EndsWhenFirstChanges = true, .Buttons = buttons});
}

}  // namespace

int RunDinIsoSettingsDialog()
{
    TSettingsPage page{ReadDinIsoSettings()};
    page.StoredDialect = int16_t(std::clamp<int>(page.StoredDialect, 0, DialectCount - 1));
    page.numbering = std::clamp(page.NumberingMode + 1, 1, 5);
    TParamDialogResult result;
    do {
        result = EditPage(page);
        if (!result) return -1;
    } while (result.Code == LeaveF3);          // another dialect, and perhaps other lines
    page.NumberingMode = int16_t(page.numbering - 1);
    if (std::fabs(page.CylinderDiameter) < 0.001f) page.CylinderDiameter = 0;
    StoreDinIsoSettings(page);
    return page.StoredDialect;
}
