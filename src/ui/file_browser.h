// The program's own file browser: a folder's files as small pictures, twelve at a time.
#pragma once
#include <string>
#include <string_view>

// The chosen file with its folder; empty when cancelled or when nothing matches. Patterns such as "*.sld;*.lg1".
std::string BrowseLibrary(std::string_view folder, std::string_view patterns);
