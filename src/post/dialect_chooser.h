// The list of all controllers by name.
#pragma once

int RunDialectChooser();                       // -1: cancelled
