// Files under paths that SystemPath has given, taken exactly as they are spelled. Looking for another spelling reads
// the whole folder, which is too slow for thousands of new files and finds the wrong one while two are there.
#pragma once
#include "platform/files.h"

TFileStatus WriteAtPath(const std::string& path, std::string_view bytes);
TFileStatus RenamePath(const std::string& from, const std::string& to);       // on one disk; takes the place of a file that is there
TFileStatus KeepPath(const std::string& path, const std::string& second);      // under a second name, should the first be replaced
TFileStatus RemovePath(const std::string& path);
