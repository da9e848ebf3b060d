// What a finished part has got goes to its copies, too.
#include <algorithm>
#include <cmath>

#include "paths/cut_out_settings.h"
#include "post/dialects.h"
#include "program/newcomer.h"
#include "services/program_texts.h"
#include "store/tool_table.h"

using namespace Newcomers;

static double TrayAndCopy(double x, double y)  // of 30 mm, at 5, 5 mm and three cutters on, with a round pocket
{
    const double across = x > 39.5 ? x - 30 - 6 * EndMill.FrS : x, beside = std::max(std::abs(across - 20), std::abs(y - 20)) - 15;
    const double away = std::hypot(across - 20, y - 20) - 8;
    return away < -0.2 ? +FlatMill.FEt : away < 0.2 ? Any : beside < 0 ? 0 : beside < 2 ? +EndMill.FEt : Any;
}

static void ChangeTools(int style)
{
    auto output = GetParam(DinIsoBlock);
    for (auto& options : output.DialectRecords) options.ToolChangeStyle = uint8_t(style);
    PutParam(DinIsoBlock, output);
}

static void CopyFinishedTray(const TStep& millPocket, const std::vector<int>& picks, const char* first = nullptr)
{
    TNewcomer user;
    user.answerOf = [=, asked = 0](std::string_view question) mutable { return question.starts_with(GetProgramText(7100)) && asked++ == 0 ? first : nullptr; };
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatMill), PutParam(CutOutBlock, TCutOutParams{.Tool = 1}), ChangeTools(1);
    user.work({{Circles, "20 20\r28 20\r\x1B"}, millPocket, {Rectangles, "5 5\r35 35\r\x1B"}, InLayer(0), {MillContour, "0\r"}, InLayer(0), SelectAll, CopyMenu,
               MillContour, Output}, picks);
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    CAPTURE(told);
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), TrayAndCopy) == "");
}
TEST_CASE("the copy of a finished tray gets its pocket") { CopyFinishedTray(Holes, {1408, 1722}); }
TEST_CASE("the copy of a finished tray gets its pocket, which was milled as a contour") { CopyFinishedTray({MillContour, "1\r"}, {1722}, "Gravur"); }
