// Straight lines, grids and waves over an area, as paths to sweep a profile along.
#pragma once
#include "reliefobjects/kernels/pattern_lattice.h"

constexpr int LinePatternCount = 8;

// Kinds count from 1; another number gives no lines. In the last two the lines of one direction lie higher by the raise.
TPatternPoints BuildLinePattern(int kind, const TExtentsRecord& area, const TPatternLattice& lattice, float raise);
