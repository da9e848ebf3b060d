// Files that relief objects refer to: profiles, guide contours and reliefs in the project folder. Objects store their
// names without that folder, so that a project can move.
#pragma once
#include <string>
#include <string_view>

#include "services/screen_region.h"


// The full name of what an object refers to. Empty: there is none, the user has been told.
std::string ResolveProjectFile(std::string_view name);
std::string ProjectRelativeName(std::string_view name);              // the way back

enum TProfileType { ProfileMirror = 0, ProfileLine = 1, ProfileLineOfAnyFile = 3 };
std::string NextFreeProjectName(std::string_view name, int type);    // SPIE0001.PLI, LINE0001.PLI; a name of the user's own stays

// These show the profile in the box, when it has a width.
std::string DefaultToolProfileFile(std::string_view name, const TScreenRegion& box, int type);
std::string ChooseProjectFileByType(std::string_view name, const TScreenRegion& box, int type);   // lets the user shape, open or save one
