// Files that relief objects refer to: profiles, guide contours and reliefs in the project folder. Objects store their
// names without that folder, so that a project can move.
#pragma once
#include <string>
#include <string_view>

#include "services/screen_region.h"


// The full name of what an object refers to. Empty: there is none, the user has been told.
std::string ResolveProjectFile(std::string_view name);
std::string ProjectRelativeName(std::string_view name);              // the way back

// A project is packed with all that its objects name: a file from elsewhere is copied into its folder. The copy's name; empty: it couldn't be made.
std::string TakeIntoProject(std::string_view name);
class TProjectCopies {                        // around an object's dialog: copies that no object names then go again
public:
    TProjectCopies();
    ~TProjectCopies();
    TProjectCopies(const TProjectCopies&) = delete;
};

// Numbered files, such as LINE0001.PLI. Drawings that were saved go on naming theirs when a project's files have gone, so the
// numbers go on behind them, and no name that an object of the drawing has is free.
std::string FreeProjectName(std::string_view prefix, std::string_view extension);
void KeepProjectNumbers();                                           // before the project's files go

enum TProfileType { ProfileMirror = 0, ProfileLine = 1, ProfileLineOfAnyFile = 3 };
std::string NextFreeProjectName(std::string_view name, int type);    // SPIE0001.PLI, LINE0001.PLI; a name of the user's own stays

// Both show the profile in the box, when that has a width.
std::string DefaultToolProfileFile(std::string_view name, const TScreenRegion& box, int type);
std::string ChooseProjectFileByType(std::string_view name, const TScreenRegion& box, int type);   // lets the user shape, open or save one
