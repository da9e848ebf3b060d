#include "post/coolant_and_cycles.h"

#include <cmath>
#include <utility>

#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "services/number_format.h"
#include "store/plane_geometry.h"

namespace {

struct TCoolantWord {
    TDialects dialects;
    std::string_view on = "M8", off = "M9";
    std::string_view mist = "", third = "";    // where the settings offer a choice
};
constexpr auto CoolantWords = ByDialect<TCoolantWord>({
    {{0, 2, 3, 4, 5, 13, 24, 78, 108, 109, 119}, "M8", ""},
    {{1, 22, 47, 54, 69, 73, 93}, "M13", "M03"},
    {{7, 55, 77, 120}, "M8", "M9", "M7"},
    {{88}, "M8", "M9", "M7", "M50"},
    {{8, 10, 19}, "M3 M8", "M3"},
    {{9, 106}, "COOLANT ON", "COOLANT OFF"},
    {{12}, "M36", ""},
    {{42, 90}, "M08", "M09"},
    {{48}, "M10 O4.1", "M10 O4.0"},
    {{74, 75}, "M7", "M27"},
    {{92}, "M12", "M22"},
    {{98}, "M8 G4 F4", "M9"},
    {{101}, "M70", "M71"},
    {{102, 103}, "M7", "M9"},
    {{105}, "M3 M7", "M3"},
    {{114}, "L M8", ""},
    {{116}, "M8\r\nM83\r\nM59 P90\r\nM59 P91", "M9\r\nM84\r\nM69 P90\r\nM69 P91"},
    {{124, 127}, "M53\r\nM52\r\nM55", "M63\r\nM62\r\nM65"},
    {{21, 23, 25, 27, 29, 30, 31, 35, 38, 44, 45, 46, 79, 80, 81, 82, 84, 94, 95, 104, 113, 121, 122}, "", ""},
    {Others},
});

bool SwitchesOnChangeOnly(int dialect) { return dialect == 9 || dialect == 106; }

// False: it is that way already.
bool SwitchCoolant(TNcBlockWriter& nc, TNcSwitch wanted)
{
    return std::exchange(nc.CoolantState, wanted) != wanted;
}

}  // namespace

std::string NcCoolantWord(TNcBlockWriter& nc)
{
    nc.CoolantPending = false;
    const bool on = nc.Settings.CoolantOn != 0;
    if (nc.Dialect == 57) return NcCoolantWordAux(nc, on);
    if (SwitchesOnChangeOnly(nc.Dialect) && !SwitchCoolant(nc, on ? SwitchedOn : SwitchedOff)) return {};

    const auto& word = CoolantWords[nc.Dialect];
    if (!on) return std::string(word.off);
    if (nc.Settings.CoolantKind == 2 && !word.mist.empty()) return std::string(word.mist);
    if (nc.Settings.CoolantKind == 3 && !word.third.empty()) return std::string(word.third);
    return std::string(word.on);
}

std::string NcCoolantWordAux(const TNcBlockWriter& nc, bool on)
{
    std::string word = on ? "M8" : "M9";
    if (nc.Options().AuxM50 == 1) word += on ? " M50" : " M51";
    if (nc.Options().AuxM52 == 1) word += on ? " M52" : " M53";
    return word;
}

void NcCoolantOnBlock(TNcBlockWriter& nc)
{
    if (SwitchCoolant(nc, SwitchedOn)) WriteNcBlock(nc, "COOLANT ON");
}

void NcCoolantOffBlock(TNcBlockWriter& nc)
{
    if (SwitchCoolant(nc, SwitchedOff)) WriteNcBlock(nc, "COOLANT OFF");
}

void NcCylinderBlock(TNcBlockWriter& nc)
{
    if (!nc.RotaryRequested) return;
    const float radius = nc.Settings.CylinderDiameter / 2;
    auto axis = RotaryAxisWord(nc, radius);
    if (axis.empty()) axis = "  " + FormatNcNumber(nc, radius);         // the controller complains, as it should
    WriteNcBlock(nc, (nc.RotaryReplacesAxis == DrawingX ? "G115 Y0" : "G115 X0") + axis);
}

void NcSpindleRampDwell(TNcBlockWriter& nc)
{
    const float speed = std::nearbyint(nc.CurrentSpindleSpeed);         // a fast spindle takes longer to get there
    WriteNcBlock(nc, speed <= 15000 ? "G4 X2" : speed <= 30000 ? "G4 X3" : "G4 X4");
}

void NcToolDwellBlock(TNcBlockWriter& nc)
{
    const float seconds = StoredDialectRecord(nc.Settings).DwellSeconds;
    if (seconds > 0) WriteNcBlock(nc, "G04 X" + RealToText(0, 3, seconds));
}

void NcToolUseCondition(TNcBlockWriter& nc)
{
    WriteNcBlock(nc, "if $nutze" + std::to_string(++nc.ToolUseCounter) + "==1");
}

void NcToolVariableBlocks(TNcBlockWriter& nc)
{
    if (nc.PathIndex < 0 || size_t(nc.PathIndex) >= nc.PathTools.size()) return;
    const auto& tool = nc.PathTools[nc.PathIndex];
    if (tool.WSt != nc.CurrentTool) return;

    const struct { std::string_view name; float value; } variables[] = {
        {"$Tooldia=", 2 * tool.FrS}, {"$Tooltip=", tool.FrK}, {"$Toolangle=", tool.FWi},
        {"$Tooldia2=", 2 * CuttingRadius(tool)}, {"$ZTIEFE=", tool.FEt},
    };
    WriteNcBlock(nc, "//");
    for (const auto& variable : variables) WriteNcBlock(nc, std::string(variable.name) + RealToText(0, 3, variable.value));
}

void NcCycleCallBlock(TNcBlockWriter& nc)
{
    const float feed = nc.Settings.CycleFeed;
    WriteNcBlock(nc, feed > 0.01f ? "F" + FormatNcNumber(nc, feed * 1000) + " G188 G79" : "G188 G79");
}
