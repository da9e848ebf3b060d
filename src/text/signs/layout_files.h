// Sign layout files (.SLA): a line layout, a column layout, or either with the plate that it is repeated on.
#pragma once
#include <optional>
#include <string>

#include "text/signs/sign_settings.h"

std::string SignLayoutBytes(const TSignLayout& layout, bool withPlate);       // of its kind

struct TLoadedSignLayout {
    TSignLayout layout;
    bool withPlate = false;
};
// What the file doesn't hold is as in the present layout. Nothing: it is no layout file, or a damaged one.
std::optional<TLoadedSignLayout> SignLayoutOfBytes(std::string_view bytes, const TSignLayout& present);
