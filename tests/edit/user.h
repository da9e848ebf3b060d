// A user at the drawing: "@10,20" clicks at 10, 20 mm, "r@10,20" with the right button, "m@" the middle one, "c@" with Ctrl
// held, "~10,20" only moves there, "esc", "enter", "f1" and letters are keys, and everything else is typed and ended with Enter,
// "_" being a blank, or else ",". "[OK]" presses a box's button, "#3" picks the third entry of a menu,
// "!651" chooses a command.
#pragma once
#include <cctype>
#include <cstdio>
#include <cstring>
#include <sstream>
#include <string>

#include "services/current_command.h"
#include "services/vector_arrays.h"
#include "shell/main_loop.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "support/commands.h"
#include "support/menus.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

struct TDrawingUser : TEmptyDrawing {
    TDrawingUser()
    {
        StatusLineWidth = 1000, TopBarHeight = 50;
        CursorKind = CursorCrosshair;
        SnapCatch(0);
        ZoomMargin = 0;                                                // ten pixels a millimetre
        ZoomToExtents({{KindBoxMin, 0, 0}, {KindBoxMax, 100, 70}});
        GraphicMode = 2;
        SoundMode = 3;
    }
    static void SnapCatch(int pixels) { CursorBoxHalf = pixels; }
    static void Restart(const std::string& layer = "")                 // as Text writes it
    {
        ClearSelection();
        FreeUndoStores();
        CursorX = CursorY = MouseX = MouseY = 100;                     // in the drawing; menus open here
        TVectorArray records;
        int kind = 0;
        float x = 0, y = 0, z = 0;
        for (const char* at = layer.c_str(); std::sscanf(at, " %d(%f %f %f", &kind, &x, &y, &z) >= 3; at = std::strchr(at, ')') + 1, z = 0)
            records.push_back({uint8_t(kind), x, y, z});
        WriteVectorFile("Layer0.TMP", records);
    }

    static void Mouse(InputEvent::Kind kind, TWorldPoint at, int buttons, bool control = false)
    {
        const TPixel pixel = WorldToScreen(at.x, at.y);
        SendInput({.kind = kind, .control = control, .button = MouseButton::Left, .buttons = uint8_t(buttons), .x = pixel.x, .y = pixel.y});
    }
    static void ControlClick(TWorldPoint at)
    {
        Script::Call([at] {
            Mouse(InputEvent::Kind::MouseMove, at, 0, true);
            Mouse(InputEvent::Kind::MouseDown, at, 1, true);
            Mouse(InputEvent::Kind::MouseUp, at, 0, true);
        });
    }
    static void Stroke(const std::vector<TWorldPoint>& points)         // with the button held
    {
        for (const auto& at : points)
            Script::Call([=, first = &at == &points.front()] { Mouse(first ? InputEvent::Kind::MouseDown : InputEvent::Kind::MouseMove, at, 1); });
        Script::Call([at = points.back()] { Mouse(InputEvent::Kind::MouseUp, at, 0); });
    }
    static void Plan(const std::string& steps)
    {
        std::istringstream in(steps);
        for (std::string step; in >> step;) {
            if (step[0] == '[') {
                Script::PressButton(step.substr(1, step.size() - 2));
                continue;
            }
            if (step[0] == '#') {
                ChooseEntry(std::stoi(step.substr(1)));
                continue;
            }
            if (step[0] == '!') {
                Script::Call([command = std::stoi(step.substr(1))] { CurrentCommand = command, CommandReady = true; });
                continue;
            }
            if (step == "f1") {
                Script::PressKey(Key::F1);
                continue;
            }
            TWorldPoint at;
            const auto mark = step.find_first_of("@~");
            if (mark == std::string::npos || std::sscanf(step.c_str() + mark + 1, "%f,%f", &at.x, &at.y) != 2) {
                std::ranges::replace(step, step.find('_') == std::string::npos ? ',' : '_', ' ');
                const bool letter = step.size() == 1 && std::isalpha(step[0]);
                Script::PressKeys(step == "esc" ? "\x1B" : step == "enter" ? "\r" : letter ? step : step + "\r");
                continue;
            }
            const TPixel pixel = WorldToScreen(at.x, at.y);
            if (step[mark] == '~') Script::MoveMouse(pixel.x, pixel.y);
            else if (step[0] == 'c') ControlClick(at);
            else Script::Click(pixel.x, pixel.y, step[0] == 'r' ? MouseButton::Right
                : step[0] == 'm' ? MouseButton::Middle : MouseButton::Left);
        }
    }
    // As the main loop does: the command again, for as long as the user goes on.
    static void Run(int command, const std::string& steps)
    {
        Plan(steps);
        do {
            if (MouseState() == MouseRight) MouseButtons = MouseNone;
            CurrentCommand = command;
            DispatchCommand();
        } while (!Script::Done());
    }
    static std::string Layer() { return Text(ReadVectorFile("Layer0.TMP")); }
    static std::string Selected() { return SelectionActive ? Text(ReadVectorFile("VekAR1.TMP")) : "-"; }
};
