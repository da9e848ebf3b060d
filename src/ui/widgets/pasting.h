// The clipboard holds whatever other programs put there.
#pragma once
#include <string>
#include <vector>

// Without control characters, and at least one line; the user is told of characters that the program lacks.
std::vector<std::string> ClipboardLines(size_t most = std::string::npos);
inline std::string ClipboardLine() { return ClipboardLines(1).front(); }
