// Steps of a script that choose from the pop-up menu or choice box that is open when their turn comes.
#pragma once
#include <doctest/doctest.h>

#include "platform/script.h"
#include "ui/main_window.h"
#include "ui/widgets/popup_menu.h"

inline void ClickNow(TPixel at)
{
    for (const auto& [kind, buttons] : {std::pair{InputEvent::Kind::MouseMove, 0}, {InputEvent::Kind::MouseDown, 1}, {InputEvent::Kind::MouseUp, 0}})
        SendInput({.kind = kind, .button = MouseButton::Left, .buttons = uint8_t(buttons), .x = at.x, .y = at.y});
}

inline void ChooseEntry(int number)           // from 1
{
    Script::Call([=] {
        REQUIRE(number <= std::ssize(ShownMenuEntries));
        const auto& [text, region] = ShownMenuEntries[size_t(number - 1)];
        ClickNow({(region.x1 + region.x2) / 2, (region.y1 + region.y2) / 2});
    });
}

inline void ChooseEntry(const std::string& text)         // the beginning will do
{
    Script::Call([=] {
        const auto entry = std::ranges::find_if(ShownMenuEntries, [&](const auto& shown) { return shown.text.starts_with(text); });
        INFO("no entry ", text);
        REQUIRE(entry != ShownMenuEntries.end());
        ClickNow({(entry->region.x1 + entry->region.x2) / 2, (entry->region.y1 + entry->region.y2) / 2});
    });
}
