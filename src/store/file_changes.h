// Changes of several files that belong together: neither a full disk nor a crash leaves half of one.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"

struct TFileContent { std::string name, bytes; };
TFileContent VectorsAs(std::string_view name, const TVectorArray& records);

// All get their new contents, or all stay as they are. With them go the files to be removed that aren't among them.
bool ReplaceFiles(const std::vector<TFileContent>& files, const std::vector<std::string>& removed = {});

// Where a disk drops out in the middle of a change, what was done has to wait until it is there again. False: it still waits.
bool TakeBackHalfDone();

// Records go from one vector file to the end of another; the source is left with what stays.
bool MoveRecords(std::string_view source, const TVectorArray& staying, std::string_view target, const TVectorArray& moving);

void FinishInterruptedChanges();              // at start-up, before anything reads the settings or the drawing

constexpr std::string_view ScratchPrefix = ".~new";       // of files that wait to take another one's place
void DeleteUnfinishedFiles(const std::string& folder);    // after FinishInterruptedChanges: what a crash left half written
