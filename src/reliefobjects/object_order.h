// The window in which the user changes the order of the relief objects.
#pragma once
#include <cstddef>
#include <optional>

// Around the object of that index. Where that one stands now; none: the order is as it was.
std::optional<size_t> ObjectOrderWindow(size_t index);
