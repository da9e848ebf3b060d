// The files in which the current relief and its copies live. What returns false has left its reason in ErrorCode.
#pragma once
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "relief/relief_grid.h"
#include "store/file_changes.h"

constexpr std::string_view ReliefUndoFile = "RELAR0.BAK";                // before the last change that wasn't made by objects
constexpr std::string_view ReliefBackupFile = "RELAR00.BAK";             // while a dialog or a preview uses the relief's file
constexpr std::string_view ReliefScratchFile = "RELAR1.TMR";
constexpr std::string_view BackgroundReliefFile = "Hintergr.TMH";

void MakeReliefUndo();                        // sets the current relief aside; the caller then writes a new one
void RevertReliefFromUndo();                  // nothing when the undo file holds no relief
void StepInReliefHistory(bool redo);          // the view follows a relief that lies elsewhere, and a plate that comes back with it
void UndoRelief();                            // the same after a question

bool BackupRelief();                          // a copy; false: the user was told, and there must be no preview
void MoveReliefToBackup();
void RestoreRelief();                         // nothing without a backup

bool CreateFilledRelief(const TReliefHeader& header, int16_t value);     // the header as it is given
TReliefHeader ReliefHeaderOverBox(const TExtents3D& box, float pixelsOfCell);           // to be looked at: its size is bounded

bool CopyReliefFile(std::string_view source, std::string_view target);   // tells the user about a full disk
void SaveReliefBackground();

// What every command that changes the relief ends with: a work grid becomes the current relief with its range made true,
// and the one before it can be brought back by either undo. With ErrorCode set nothing changes.
// A new plate that comes with it is part of the same step, and so are files that belong to the relief's new place: all or none.
bool ReplaceRelief(TReliefGrid& grid, const std::optional<TExtentsRecord>& plate = {}, std::vector<TFileContent> along = {});
// The whole of such a command: tells the user when there is no relief, loads, changes, replaces and redraws.
bool ChangeRelief(const std::function<void(TReliefGrid& grid)>& change, const std::optional<TExtentsRecord>& plate = {}, std::vector<TFileContent> along = {});
bool RequireReliefCells();                    // as RequireRelief, with the commands' message "no data"
