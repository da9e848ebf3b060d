#include "post/tool_change/tool_change.h"

#include <algorithm>

#include "post/number_words.h"

namespace {

constexpr auto Approaches = ByDialect<TDialectBlocks>({
    {{1, 25, 30, 33, 36, 42, 45, 51, 52, 72, 87, 98, 113}, "G00<approach>"},
    {{4}, "R<approach>"},
    {{5}, "<G40> | G0<approach>"},
    {{81}, "<G40> | G00<approach>"},
    {{9}, "FASTABS<approach>"},
    {{106}, "<COOLANT OFF> | FASTABS<approach>"},
    {{12}, "<if coolant due><coolant> | G0<G40><approach>"},
    {{20, 39, 56, 108, 109}, "<feed due>G0<approach>"},
    {{22, 47, 54}, "L<approach> R FMAX M<feed due>"},
    {{31}, "<HCI> | MOV<approach>"},
    {{40}, "G0 Z<safe> | G0<XY> | G0<approach>"},
    {{44}, "PTP {<approach>}"},
    {{55}, "<if panel option>G0 Z<safe> | <if panel option><if target>G0<XY> | <feed due>G0<approach>"},
    {{68, 69, 73, 93, 105, 114}, "L<approach> F MAX<feed due>"},
    {{70, 71}, "L<approach> F5000<feed due>"},
    {{99}, "L<approach> FMAX<feed due>"},
    {{101}, "<M15> | G0<approach>"},
    {{102, 103}, "G01<approach> F12000<feed due>"},
    {Others, "G0<approach>"},
});

constexpr TDialects EndsWithoutApproach{21, 32, 33, 34, 35, 45, 51, 52, 93, 104};
constexpr TDialects NamesNoTool{23, 29, 30, 31, 35, 38, 44, 60, 82, 101, 104};
constexpr TDialects HasNoTools{107, 111, 117};           // lasers: each is a set of values
constexpr TDialects HasNoHeight{38, 93, 107, 111, 117};

constexpr std::initializer_list<TBlockTable> ToolChanges = {PlainIsoToolChange, ToolLengthToolChange, ConversationalToolChange, MachineSpecificToolChange};

}  // namespace

static bool ChangeSays(int dialect, std::string_view word)
{
    return std::ranges::any_of(ToolChanges, [=](TBlockTable table) { return table(dialect).text.find(word) != std::string_view::npos; });
}

bool HasChangeWord(int dialect) { return ChangeSays(dialect, "<M>"); }

bool AsksForTools(const TNcBlockWriter& nc)
{
    const bool hasWord = HasChangeWord(nc.Dialect);
    const bool callsByName = !ConversationalToolChange(nc.Dialect).text.empty();         // TOOL CALL
    if (HasNoTools.Has(nc.Dialect) || callsByName || (hasWord && !ToolChangeMWord(nc).empty())) return true;
    return !hasWord && !NamesNoTool.Has(nc.Dialect);
}

bool ChangeEndsHigh(int dialect) { return !HasNoHeight.Has(dialect) && !ChangeSays(dialect, "<XY"); }

void WriteToolChangeAndApproach(TNcBlockWriter& nc, std::string_view axisWords)
{
    const bool newTool = nc.CurrentTool != nc.WantedTool;
    if (newTool) nc.Way = WayToPath;
    nc.NumberNextBlock = newTool || nc.Way == WayOfPath;
    nc.Approach = axisWords;
    if (!newTool) {
        if (!axisWords.empty()) WriteNcBlocks(nc, Approaches[nc.Dialect].blocks);
        return;
    }
    WriteNcBlocks(nc, ToolChanges);
    if (!EndsWithoutApproach.Has(nc.Dialect)) return;
    // The safe height does for a retract, unless the path flies higher or its plunge counts from the flying height.
    if (nc.Retracting && nc.ClearanceHeight <= nc.Settings.SafeHeight && !nc.LatheCAxisMode) return;
    if (!nc.Retracting) nc.Approach = ApproachFromElsewhere(nc);
    WriteNcBlocks(nc, Approaches[nc.Dialect].blocks);
}
