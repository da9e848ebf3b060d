// What tests of relief objects stand on: a grid for a kind's heights alone, and a user in front of its dialog.
#pragma once
#include <doctest/doctest.h>

#include <filesystem>
#include <utility>

#include "relief/relief_drawing.h"
#include "relief/work_files.h"
#include "reliefobjects/object_commands.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_layer.h"
#include "reliefobjects/object_model.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/vectors.h"
#include "support/commands.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "ui/widgets/status_line.h"
#include "vectorops/profiles/project_profiles.h"

constexpr float Nothing = -999;               // the height of an empty cell

// 40 x 30 mm from the origin in cells of a quarter of a millimetre, with heights up to 32 mm in thousandths.
inline TReliefHeader TestHeader() { return InitReliefHeader({.rows = 121, .columns = 161, .spacingX = 0.25f, .spacingY = 0.25f, .zFactor = 0.001f}); }

inline float HeightAt(const TReliefGrid& grid, float x, float y)
{
    const int16_t cell = grid.at(GridRowOfY(grid.header, y), GridColumnOfX(grid.header, x));
    return IsEmptyCell(cell) ? Nothing : HeightOfRaw(grid.header, cell);
}

struct THeightCase { float x, y, height; };
inline void CheckHeights(const TReliefGrid& grid, std::initializer_list<THeightCase> cases, float tolerance = 0.01f)
{
    for (const auto& c : cases) {
        INFO("at ", c.x, ", ", c.y, ": ", HeightAt(grid, c.x, c.y), " for ", c.height);
        CHECK(std::abs(HeightAt(grid, c.x, c.y) - c.height) <= tolerance);
    }
}

inline void WriteProfile(const std::string& name, const TVectorArray& points)      // into the project folder
{
    std::filesystem::create_directory("PROJECT");
    REQUIRE(WriteVectorFile("profile.TMP", points));
    REQUIRE(CopyVectorFile("profile.TMP", ProjectFolder() + name, CopyAnew));
}

// The heights of the object with that property line. No cells: it has refused.
inline TReliefGrid Computed(std::string_view line, const TVectorArray& element, const TReliefGrid& below = AllocReliefGrid(TestHeader(), 0))
{
    const auto object = LoadReliefObject(element, line);
    REQUIRE(object);
    auto grid = AllocReliefGrid(TestHeader());
    return object->Compute(grid, below) ? grid : TReliefGrid();
}

inline std::string ReadAndWritten(std::string_view line, const TVectorArray& element = Rectangle(0, 0, 10, 10))
{
    return PropertyLineOf(*LoadReliefObject(element, line));
}

// Steps are written down first; run then gives the command and sees that they were all used.
struct TObjectUser : TMainScreen {
    TObjectUser()
    {
        std::filesystem::create_directory("PROJECT");
        ActiveModule = ModuleReliefEditor;
        AutomarkOn = true;                    // the whole pool, without picking
        SoundMode = 3;
        InstallReliefViews();
        ParkSelection();
        BeginReliefObjectCommands();
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 40, 30}};
        ZoomToExtents(PlateExtents);
        REQUIRE(CreateFilledRelief(TestHeader(), 0));
        Script::MoveMouse(600, 500);
    }

    static void pool(const TVectorArray& vectors) { REQUIRE(WriteVectorFile(PoolFile, vectors)); }
    static void store(const std::string& line, TVectorArray element)       // as an object behind the others
    {
        const int number = NextObjectNumber();
        element.front().z = ObjectNumberInZ(0, number);
        REQUIRE(WriteObjectProperties(number, line));
        REQUIRE(AppendVectorFile(LayerFileName(ReliefObjectLayer), element));
    }

    static void type(const std::string& value) { Script::PressKeys(value + "\r"); }
    static void clickAt(float x, float y)
    {
        Script::Call([] {});                   // a command may still wait for the button, and would take this click for the last one
        Script::Click(WorldToScreenX(x), WorldToScreenY(y));
    }
    static void acknowledge() { Script::PressButton("OK"); }
    static void cancel() { Script::Click(600, 500, MouseButton::Right); }
    static void run(int command)
    {
        ErrorCode = 0;
        CHECK(RunReliefObjectCommand(command));
        CHECK(Script::Done());
    }

    static TReliefGrid relief() { return LoadReliefGridAsWork(ReliefFileName); }
    static std::string pool() { return FileThere(PoolFile) ? Text(ReadVectorFile(PoolFile)) : ""; }
    static std::string objects() { return Text(ReadObjectLayer().records); }
};
