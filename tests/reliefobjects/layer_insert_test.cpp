#include "platform/text.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/objects.h"

namespace {

struct TLayerUser : TObjectUser {
    TLayerUser()
    {
        storeIn(2, "RANDFL \"\" 2 0 4 0", Rectangle(10, 10, 30, 20));
        ReliefObjectLayer = 3;
    }
    static void storeIn(int layer, const std::string& line, const TVectorArray& element = Rectangle(0, 0, 40, 30))
    {
        const auto own = ReliefObjectLayer;
        ReliefObjectLayer = layer;
        store(line, element);
        ReliefObjectLayer = own;
    }
    static std::string inserts(const std::string& values) { return std::string("EINFÜG "_t) + values; }
};

}  // namespace

TEST_CASE_FIXTURE(TLayerUser, "a layer insert brings the relief of another layer, and follows its changes")
{
    storeIn(3, "RANDFL \"\" 1 0 4 0", Rectangle(5, 5, 20, 25));
    ChooseEntry(4);
    run(NewLayerInsert);
    CHECK(ReadObjectProperties(3) == inserts("2 4"));
    CheckHeights(relief(), {{7, 15, 1}, {15, 15, 3}, {25, 15, 2}, {35, 15, 0}});

    storeIn(2, "RANDFL \"\" 0.5 0 0 0", Rectangle(12, 12, 28, 18));        // replaces heights of its own layer alone
    run(RecalculateObjects);
    CheckHeights(relief(), {{15, 15, 1.5f}, {25, 15, 0.5f}});
}

TEST_CASE_FIXTURE(TLayerUser, "an insert within an insert is named and left out")
{
    storeIn(2, inserts("3 4"));
    storeIn(3, inserts("2 4"));
    acknowledge();
    run(RecalculateObjects);
    CheckHeights(relief(), {{15, 15, 2}});
}

TEST_CASE_FIXTURE(TLayerUser, "a layer without objects isn't inserted")
{
    ReliefObjectLayer = 5;
    ChooseEntry(4);
    acknowledge();
    cancel();
    run(NewLayerInsert);
    CHECK(objects() == "");
    CHECK(pool() == "");
}

TEST_CASE_FIXTURE(TLayerUser, "the dialog of a stored insert leads to its layer")
{
    storeIn(3, inserts("2 5"));
    ChooseEntry(2);
    CHECK(!OpenReliefObjectDialog(0));
    CHECK(ReliefObjectLayer == 2);
    CheckHeights(relief(), {{15, 15, 2}});
}
