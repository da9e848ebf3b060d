// Tools in files of their own: the whole table, or the ten of a group.
#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "shell/services/tool_record.h"

std::optional<std::vector<TToolRecord>> ReadToolLibrary(std::string_view name);     // nothing: the user was told, or see ErrorCode
void SaveToolLibrary();
void LoadToolLibrary();
void SaveToolGroup(int first);                 // from 50 to 190
void LoadToolGroup(int first);
