// The words of the block patterns, see post/nc_patterns.h.
#pragma once
#include <cmath>
#include <string>
#include <string_view>

#include "post/coolant_and_cycles.h"
#include "post/header/header_helpers.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/tool_change/target_words.h"
#include "post/tool_words.h"
#include "post/writer.h"

struct TNcWord {
    using TText = std::string (*)(TNcBlockWriter& nc);
    using TAction = void (*)(TNcBlockWriter& nc);
    using TCondition = bool (*)(const TNcBlockWriter& nc);

    constexpr TNcWord(std::string_view word, TText function) : name(word), text(function) {}
    constexpr TNcWord(std::string_view word, TAction function) : name(word), action(function) {}
    constexpr TNcWord(std::string_view word, TCondition function) : name(word), holds(function) {}

    std::string_view name;
    TText text = nullptr;
    TAction action = nullptr;
    TCondition holds = nullptr;
};

inline constexpr TNcWord NcWords[] = {
    // texts
    {"M", [](TNcBlockWriter& nc) { return ToolChangeMWord(nc); }},
    {"approach", [](TNcBlockWriter& nc) { return nc.Approach; }},
    {"coolant", NcCoolantWord},
    {"feed", [](TNcBlockWriter& nc) { return NcFeedWord(nc); }},
    {"n", [](TNcBlockWriter& nc) { return std::to_string(nc.CurrentTool); }},
    {"next tool", NcNextToolWord},
    {"program", [](TNcBlockWriter& nc) { return TextToAnsi(nc.ProgramName); }},
    {"spindle", NcSpindleWord},
    {"tool", NcToolCallWord},

    // coordinates, in the controller's number format
    {"StartX", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.Settings.StartX); }},
    {"StartY", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.Settings.StartY); }},
    {"-safe", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, -nc.Settings.SafeHeight); }},
    {"safe", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.Settings.SafeHeight); }},

    // the way to the next piece of path, as axis words
    {"XY", TargetXYWords},
    {"XYZ", TargetXYZWords},

    // the head: "G0 X<start>" goes to the start point, or to the first move where none is set
    {"first move", FirstMoveXY},
    {"first tool", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.FirstTool, nc.CurrentSpindleSpeed = nc.FirstSpindleSpeed; }},
    {"start", StartXY},

    // what the writer remembers
    {"coolant due", [](TNcBlockWriter& nc) { nc.CoolantPending = true; }},
    {"feed due", [](TNcBlockWriter& nc) { nc.CurrentFeed = 0; }},
    {"take", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.WantedTool, nc.CurrentSpindleSpeed = nc.WantedSpindleSpeed; }},
    {"take speed", [](TNcBlockWriter& nc) { nc.CurrentSpindleSpeed = nc.WantedSpindleSpeed; }},
    {"take tool", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.WantedTool; }},

    // whole blocks
    {"COOLANT OFF", NcCoolantOffBlock},
    {"COOLANT ON", NcCoolantOnBlock},
    {"cycle call", NcCycleCallBlock},
    {"cylinder", NcCylinderBlock},
    {"ramp dwell", NcSpindleRampDwell},
    {"tool dwell", NcToolDwellBlock},
    {"tool use", NcToolUseCondition},
    {"tool variables", NcToolVariableBlocks},

    // conditions
    {"coolant on", [](const TNcBlockWriter& nc) { return nc.Settings.CoolantOn != 0; }},
    {"rotary", [](const TNcBlockWriter& nc) { return nc.RotaryActive; }},
    {"rotary wanted", [](const TNcBlockWriter& nc) { return nc.RotaryRequested; }},
};

constexpr const TNcWord* FindNcWord(std::string_view name)
{
    for (const auto& word : NcWords)
        if (word.name == name) return &word;
    return nullptr;
}

constexpr bool IsNcWord(std::string_view name)
{
    if (name == "raw" || name == "line") return true;
    for (std::string_view condition : {"if ", "unless "})
        if (name.starts_with(condition)) {
            const auto* word = FindNcWord(name.substr(condition.size()));
            return word && word->holds;
        }
    const auto* word = FindNcWord(name);
    return word && !word->holds;
}
