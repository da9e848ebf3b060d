// Tools in files of their own: the whole table, or the ten of a group.
#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/tool_record.h"
#include "ui/forms/file_dialog.h"

std::optional<std::vector<TToolRecord>> ReadToolLibrary(std::string_view name);     // nothing: the user was told, or see ErrorCode
void SaveToolLibrary();
bool LoadToolLibrary();                       // false: the tool table is as it was
void SaveToolGroup(int first);                 // from 50 to 190
void LoadToolGroup(int first);

// Libraries and parameter sets share a folder, and begin with a note that the user writes when he saves them.
constexpr size_t ToolFileNoteSize = 204;
struct TToolFileKind {
    std::string_view extension;
    int dialogKind = 0;                        // of RunFileDialog
};
std::string ChooseToolFile(const TToolFileKind& kind, TFileDialogMode mode);       // empty: cancelled
void SaveToolFile(const TToolFileKind& kind, std::string_view bytes);              // asks for its name and its note
