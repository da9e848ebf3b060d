#include "post/feed_moves.h"

#include <utility>

#include "post/coolant_and_cycles.h"
#include "post/nc_blocks.h"
#include "post/tool_words.h"

namespace {

// Where a spindle, feed or coolant word goes: into a block of its own ahead of the move, into the move, or
// into the part that a conversational "L" block keeps for it.
enum TPlace { OwnBlock, InMove, InPart, Dropped };

struct TWordPlace {
    TDialects dialects;
    TPlace place = InMove;
    std::string_view before = "", after = "";
};

constexpr auto SpindlePlaces = ByDialect<TWordPlace>({
    {{2, 9, 31, 36, 51, 52, 78, 84}, OwnBlock},
    {{20, 39, 55, 56, 57, 108, 109}, OwnBlock, "", " M03"},
    {{61, 62, 63, 64, 65, 66, 67, 72, 85, 86, 88, 116, 126}, OwnBlock, "", " M3"},
    {{59, 91}, OwnBlock, "G0 ", " M3"},
    {{25, 81, 113}, OwnBlock, "G97 "},
    {{83}, OwnBlock, "M3 "},
    {{101}, OwnBlock, "G1"},
    {{21}, InMove, " ", " M3"},
    {{22, 47, 54, 68, 69, 70, 71, 73, 93, 99, 105, 114}, OwnBlock, "TOOL CALL "},      // the same tool goes on
    {{38, 107, 111, 117}, Dropped},                      // S is the power of the three lasers
    {Others, InMove, " "},
});

constexpr auto FeedPlaces = ByDialect<TWordPlace>({
    {{9, 31}, OwnBlock},
    {{101}, OwnBlock, "G1"},
    {{22, 47, 54, 69, 70, 71, 73, 93, 105, 114}, InPart},
    {{38}, Dropped},
    {Others, InMove},
});

enum TCoolantRule { Always, WhenOn, Never, StaysPending };
struct TCoolantPlacement {
    TDialects dialects;
    TPlace place = InMove;
    TCoolantRule rule = Always;
};
constexpr auto CoolantPlaces = ByDialect<TCoolantPlacement>({
    {{2, 9, 78}, OwnBlock},
    {{24, 43, 56, 119}, OwnBlock, WhenOn},
    {{124, 125, 127}, InMove, WhenOn},
    {{22, 47, 54, 69, 70, 71, 73, 105, 114}, InPart},
    {{25, 27, 29, 30, 31, 44, 45, 81, 82, 104, 113}, Dropped, Never},
    {{21, 23, 38, 48, 49, 50, 74, 75, 76, 80, 92, 93, 94, 95, 96, 102, 103, 106, 118, 121, 122}, Dropped, StaysPending},
    {Others},
});

enum TParts { NoParts, Parts, PartsBehindR };
struct TMotion {
    TDialects dialects;
    std::string_view before = "G1", after = "";
    TParts parts = NoParts;
    void (*prepare)(TNcBlockWriter& nc) = nullptr;
};

void SelectDrillHead(TNcBlockWriter& nc)
{
    if (nc.WantedTool == nc.CurrentTool || nc.WantedTool <= 1000) return;
    nc.CurrentTool = nc.WantedTool;
    WriteNcBlock(nc, NcToolCallWord(nc));
}

constexpr auto Motions = ByDialect<TMotion>({
    {{1, 30, 33, 36, 42, 45, 51, 52, 72, 81, 87, 102, 103}, "G01"},
    {{25, 113}, "G01", "", NoParts, SelectDrillHead},
    {{9}, "MOVEABS"},
    {{106}, "MOVEABS", "", NoParts, NcCoolantOnBlock},
    {{31}, "LIN"},
    {{44}, "LIN {", "}"},
    {{22, 47, 54}, "L", "", PartsBehindR},
    {{69, 70, 71, 73, 93, 105, 114}, "L", "", Parts},
    {{68, 99}, "L"},
    {{101}, "G1", "", NoParts, WriteM14Once},
    {Others},
});

bool RepeatsLetters(int dialect) { return Motions[dialect].parts == PartsBehindR; }    // " F" and " M" stand in every move

struct TFeedMove {
    std::string words, feed, coolant;                    // the last two are parts of an "L" block
};

void Place(TNcBlockWriter& nc, TFeedMove& move, const TWordPlace& placement, std::string_view word)
{
    if (placement.place == OwnBlock && word.empty() && placement.after.empty()) return;
    std::string text{placement.before};
    text.append(word).append(placement.after);
    if (placement.place == OwnBlock) WriteNcBlock(nc, text);
    else if (placement.place == InMove) move.words += text;
    else if (placement.place == InPart) move.feed = text;
}

void BringSpindleUpToDate(TNcBlockWriter& nc, TFeedMove& move)
{
    if (nc.CurrentSpindleSpeed == nc.WantedSpindleSpeed) return;
    nc.CurrentSpindleSpeed = nc.WantedSpindleSpeed;
    Place(nc, move, SpindlePlaces[nc.Dialect], NcSpindleWord(nc));
}

void BringFeedUpToDate(TNcBlockWriter& nc, TFeedMove& move, float feed)
{
    if (nc.CurrentFeed == feed) {
        if (RepeatsLetters(nc.Dialect)) move.feed = " F";
        return;
    }
    nc.CurrentFeed = feed;
    if (nc.Dialect == 12 && std::exchange(nc.G27Pending, false)) move.words += " G27";
    Place(nc, move, FeedPlaces[nc.Dialect], NcFeedWord(nc));
}

// This controller takes its coolant between two moves.
void WriteAllenBradleyCoolant(TNcBlockWriter& nc, TFeedMove& move)
{
    if (const auto word = NcCoolantWord(nc); !word.empty()) WriteNcBlock(nc, "G0 " + word);
    WriteNcBlock(nc, "G1" + move.words);
    move.words.clear();
}

void BringCoolantUpToDate(TNcBlockWriter& nc, TFeedMove& move)
{
    if (!nc.CoolantPending) {
        if (RepeatsLetters(nc.Dialect)) move.coolant = " M";
        return;
    }
    if (nc.Dialect == 12) return WriteAllenBradleyCoolant(nc, move);

    const auto& placement = CoolantPlaces[nc.Dialect];
    if (placement.rule == Never) nc.CoolantPending = false;
    if (placement.rule == Never || placement.rule == StaysPending) return;
    if (placement.rule == WhenOn && !nc.Settings.CoolantOn) return;

    const auto word = NcCoolantWord(nc);
    if (nc.Dialect == 114) WriteNcBlock(nc, "L M3");
    if (placement.place == OwnBlock) WriteNcBlock(nc, word);
    else (placement.place == InPart ? move.coolant : move.words) += " " + word;
}

}  // namespace

void WriteNcFeedMove(TNcBlockWriter& nc, std::string axisWords, float feed)
{
    if (axisWords.empty()) return;
    if (nc.Dialect == 31) WriteSciOnce(nc);

    TFeedMove move{std::move(axisWords)};
    BringSpindleUpToDate(nc, move);
    BringFeedUpToDate(nc, move, feed);
    BringCoolantUpToDate(nc, move);

    const auto& motion = Motions[nc.Dialect];
    if (motion.prepare) motion.prepare(nc);
    if (move.words.empty()) return;
    auto& block = move.words.insert(0, motion.before).append(motion.after);
    if (motion.parts == PartsBehindR) block += " R";
    if (motion.parts != NoParts) block.append(move.feed).append(move.coolant);
    WriteNcBlock(nc, block);
}

void WriteSciOnce(TNcBlockWriter& nc)
{
    if (!std::exchange(nc.SciWritten, true)) WriteNcBlock(nc, "SCI");
}

void WriteM14Once(TNcBlockWriter& nc)
{
    if (std::exchange(nc.M14Written, SwitchedOn) != SwitchedOn) WriteNcBlock(nc, "M14");
}
