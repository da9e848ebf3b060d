#include <set>

#include "reliefobjects/objects.h"
#include "services/program_texts.h"
#include "ui/icons.h"

namespace {

TVectorArray VectorsFor(const TReliefObjectKind& kind)
{
    if (kind.takes == SinglePoints) return {Start(20, 15), P(20, 15)};
    return kind.takes == OpenPaths ? TVectorArray{Start(16, 12), P(22, 12), P(22, 17)} : Rectangle(16, 12, 22, 17);
}

// The line with each of its numbers replaced, and a profile for each of its names.
std::string WithNumbers(const std::string& line, const std::string& number)
{
    std::string_view rest = line;
    std::string changed(ParseToken(rest));
    while (rest.find_first_not_of(' ') != std::string_view::npos) {
        const bool quoted = rest[rest.find_first_not_of(' ')] == '"';
        const auto token = ParseToken(rest);
        changed += ' ' + (quoted ? QuoteText("ROOF.PLI") : std::isalpha(token.front()) ? std::string(token) : number);
    }
    return changed;
}

}  // namespace

TEST_CASE("every kind has a title, its icons and a command of its own")
{
    std::set<int> commands;
    for (const auto& kind : ReliefObjectKinds()) {
        CAPTURE(int(kind.kind));
        CHECK(!ObjectKindTitle(kind.kind).empty());
        CHECK(HasNamedBitmap(kind.icon.substr(kind.icon.starts_with('1'))));
        CHECK(HasNamedBitmap(kind.listIcon));
        CHECK((kind.command == 0 || commands.insert(kind.command).second));
    }
}

TEST_CASE_FIXTURE(TObjectUser, "every kind reads the line that it writes, and has a text and an icon in each row")
{
    for (const auto& kind : ReliefObjectKinds()) {
        const auto object = kind.make();
        object->contours = VectorsFor(kind);
        const auto line = PropertyLineOf(*object);
        CAPTURE(line);
        CHECK(object->kind == kind.kind);
        CHECK(ReadAndWritten(line, object->contours) == line);
        for (const auto& row : object->Rows()) {
            CAPTURE(row.entry.Text);
            CAPTURE(row.entry.Icon);
            CHECK(!row.entry.Text.empty());
            CHECK(HasNamedBitmap(row.entry.Icon.substr(row.entry.Icon.starts_with('1'))));
        }
    }
}

// A drawing from anywhere may hold any numbers. The sanitizers watch, and a kind that never ends fails by the time limit.
TEST_CASE_FIXTURE(TObjectUser, "every kind gives heights or a reason, whatever numbers its line holds")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)});
    const auto coarse = InitReliefHeader({.rows = 31, .columns = 41, .spacingX = 1, .spacingY = 1, .zFactor = 0.001f});
    for (const auto& kind : ReliefObjectKinds())
        for (const char* number : {"0", "-1", "3", "250", "99999999"}) {
            const auto fresh = kind.make();
            fresh->contours = VectorsFor(kind);
            const auto line = WithNumbers(PropertyLineOf(*fresh), number);
            CAPTURE(line);
            const auto object = LoadReliefObject(VectorsFor(kind), line);
            auto grid = AllocReliefGrid(coarse);
            ErrorCode = 0;
            CHECK((object->Compute(grid, AllocReliefGrid(coarse, 0)) || !object->problem.empty()));
            CHECK(grid.cells.size() == 31 * 41);
            CHECK(object->Summary().text.size() < 300);
        }
}
