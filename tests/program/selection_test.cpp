// What happens to a selection: after "Select all" to the layer's texts, too, and to a finished tool path only what keeps its meaning.
#include <cstring>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

#include "paths/shapes.h"
#include "program/newcomer.h"
#include "services/folders.h"
#include "services/whole_files.h"
#include "store/drawing_texts.h"
#include "store/text_store.h"

using namespace Newcomers;

namespace {

enum { Undo = 632, Copy = 68, Turn = 62, Mirror = 60, Slant = 63, ToLayer = 75, CopyToLayer = 76, Cut = 414, ToClipboard = 415, Paste = 416 };

const struct { const char* words; std::vector<TStep> steps; } Changes[] = {
    {"moved", {{MoveSelected, 2, "30 30\r37 25\r"}}},
    {"copied, and the copy moved", {{Copy, 2, "30 30\r60 30\r"}, {MoveSelected, 2, "30 30\r30 45\r"}}},
    {"copied twice, and the last copy deleted", {{Copy, 2, "30 30\r60 30\r"}, {Copy, 2, "60 30\r60 60\r"}, Delete}},
    {"copied in a row", {{CopyMenu, 1, "3\r40\r0\r"}}},
    {"turned", {{Turn, 1, ""}}},
    {"turned until a side is level", {{Turn, 4, "20 20\r50 40\r"}}},
    {"mirrored", {{Mirror, 2, "J"}}},
    {"mirrored as a copy", {{Mirror, 3, "n"}, {MoveSelected, 2, "30 30\r30 45\r"}}},
    {"made smaller", {{ScaleSelected, 1, "50\r"}}},
    {"slanted", {{Slant, "20\r"}}},
    {"deleted", {Delete}},
    {"cut", {Cut}},
    {"cut and pasted in another layer", {Cut, InLayer(2), Paste, {MoveSelected, 2, "30 30\r30 45\r"}}},
    {"pasted as a copy", {ToClipboard, Paste, {MoveSelected, 2, "30 30\r30 45\r"}}},
    {"in another layer", {{ToLayer, "\r"}}},
    {"also in another layer", {{CopyToLayer, "\r"}}},
};

struct TPoint { int layer, x, y; };           // in twentieths of a millimetre
using TDrawn = std::vector<TPoint>;

TDrawn WhatIsDrawn()
{
    TDrawn drawn;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        auto records = WholeLayer(layer);
        const auto letters = DrawingTexts.vectors(layer);
        records.insert(records.end(), letters.begin(), letters.end());
        for (const auto& r : records) drawn.push_back({layer, int(std::lround(r.x * 20)), int(std::lround(r.y * 20))});
    }
    return drawn;
}

void DrawTag()
{
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE", line.text = "Ida", line.x = 35, line.y = 27, line.height = 6;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
    WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 50, 40));
    CountAllLayers();
}

void DrawTagWithLines()
{
    DrawTag();
    AppendVectorFile(LayerFileName(0), DrawingTexts.vectors(0));
    DrawingTexts.remove(0);
    CountAllLayers();
}

void DrawSquare()
{
    StoreToolRecord(0, EndMill), StoreToolRecord(16, EndMill);
    WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 80, 80));
    CountAllLayers();
}

// A program of its own, in a folder of its own.
TDrawn DrawnAfter(void (*draws)(), const std::vector<TStep>& steps)
{
    constexpr const char* result = "drawn";
    constexpr int runMenu = 1731;              // the last entry of those that stay open
    static int runs = 0;
    const auto folder = std::filesystem::current_path(), own = folder / std::to_string(runs++);
    std::filesystem::create_directory(own);
    std::filesystem::current_path(own);
    std::fflush(stdout);                       // or the child prints it once more
    const pid_t child = fork();
    if (child == 0) {
        alarm(120);                            // should it wait for something
        DataFolder = ExpandPath("");
        TNewcomer user;
        draws();
        user.work(steps, {runMenu});
        const auto drawn = WhatIsDrawn();
        WriteWholeFile(result, {reinterpret_cast<const char*>(drawn.data()), drawn.size() * sizeof(TPoint)});
        _exit(0);
    }
    int status = 0;
    REQUIRE(waitpid(child, &status, 0) == child);
    std::filesystem::current_path(folder);
    CHECK(status == 0);
    const auto bytes = ReadWholeFile((own / result).string());
    TDrawn drawn(bytes.size() / sizeof(TPoint));
    if (!drawn.empty()) std::memcpy(drawn.data(), bytes.data(), bytes.size());
    return drawn;
}

bool AreAlike(const TDrawn& a, const TDrawn& b)            // but for roundings
{
    const auto holds = [](const TDrawn& all, const TDrawn& some) {
        return std::ranges::all_of(some, [&](const TPoint& p) {
            return std::ranges::any_of(all, [&](const TPoint& q) { return p.layer == q.layer && std::abs(p.x - q.x) < 2 && std::abs(p.y - q.y) < 2; });
        });
    };
    return holds(a, b) && holds(b, a);
}

}  // namespace

TEST_CASE("a text that is selected with its layer goes along as its letters would, and comes back with them")
{
    const auto before = DrawnAfter(DrawTag, {});
    for (const auto& [words, changes] : Changes) {
        CAPTURE(std::string(words));
        std::vector<TStep> steps{InLayer(0), SelectAll};
        steps.insert(steps.end(), changes.begin(), changes.end());
        const auto after = DrawnAfter(DrawTag, steps);
        CHECK(!AreAlike(after, before));
        CHECK(AreAlike(after, DrawnAfter(DrawTagWithLines, steps)));
        const auto count = std::ranges::count_if(changes, [](const TStep& step) { return step.command > 0 && step.command != ToClipboard; });
        steps.insert(steps.end(), size_t(count), TStep(Undo));
        CHECK(AreAlike(DrawnAfter(DrawTag, steps), before));
    }
}

TEST_CASE("a tool path that was clicked keeps its shape unless its user says otherwise")
{
    const struct { const char* words; TStep step; } edits[] = {
        {"slanted", {Slant, "20\r"}}, {"scaled", {ScaleSelected, 1, "50\r"}},
        {"outlined", {71, "1\r"}}, {"outlined as well", {72, "1\r"}}, {"outlined smoothly", {74, "1\r"}}, {"outlined at 2 mm", {712}},
        {"outlined as a stroke", {56, 1, "1\r"}}, {"offset", {705, 5, ""}}, {"offset sideways", {711, 4, ""}},
        {"offset in steps", {704, "1\r"}}, {"without a point", {613, "80.1 81.5\r"}}, {"split", {59}}, {"smoothed", {642}}, {"dashed", {628}},
        {"on a slope", {707, 3, ""}}, {"merged", {84}},
    };
    const std::vector<TStep> mills{InLayer(0), MillContour, InLayer(16), Element(50, 18.5f)};
    const auto before = DrawnAfter(DrawSquare, mills);
    for (const auto& [words, step] : edits) {
        CAPTURE(std::string(words));
        auto steps = mills;
        steps.push_back(step);
        CHECK(AreAlike(DrawnAfter(DrawSquare, steps), before));
    }
}
