#include "relief/dialog/selection_vectors.h"
#include "relief/relief_settings.h"
#include "reliefobjects/objects.h"
#include "services/parameter_store.h"

constexpr int Settings = 1774;

TEST_CASE_FIXTURE(TObjectUser, "the settings of relief objects are taken when they are accepted")
{
    const auto before = GetParam(NewReliefBlock);
    ChooseEntry(1);
    Script::PressKey(Key::Down);
    type("12.5");
    bool accepted = true;
    SUBCASE("accepted") { Script::PressKey(Key::F1); }
    SUBCASE("cancelled")
    {
        Script::PressKeys("\x1B");
        accepted = false;
    }
    run(Settings);
    const auto after = GetParam(NewReliefBlock);
    CHECK(+after.HeightLimit == (accepted ? 12.5f : before.HeightLimit));
    CHECK(after.ObjectLimitsSet == (accepted ? 1 : before.ObjectLimitsSet));
    CHECK(after.AutoRecompute == before.AutoRecompute);
}

TEST_CASE_FIXTURE(TObjectUser, "objects and free vectors are hidden and shown again")
{
    ShowObjectVectors = ShowPoolVectors = true;
    for (const bool shown : {false, true}) {
        for (const int row : {2, 3}) {
            ChooseEntry(row);
            run(Settings);
        }
        CHECK(ShowObjectVectors == shown);
        CHECK(bool(LayerActive[size_t(ReliefObjectLayer)]) == shown);
        CHECK(ShowPoolVectors == shown);
    }
}

TEST_CASE_FIXTURE(TObjectUser, "the palette of special forms opens the chosen kind")
{
    cancel();
    run(SpecialForms);
    CHECK(objects() == "");

    ChooseEntry(9);
    ChooseEntry(9);
    run(SpecialForms);
    CHECK(ReadObjectProperties(1) == "ELLIPS 0.1 10 10 4");
}
