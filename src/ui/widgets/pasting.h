// The clipboard holds whatever other programs put there.
#pragma once
#include <string>

std::string ClipboardLine();                  // the first one, without control characters; the user is told of those that the program lacks
