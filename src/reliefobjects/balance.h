// Heights that are 0 on the contours and full on a ridge inside them, by the balance of a place's distances to both.
#pragma once
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/object_model.h"

enum TBalanceTransition { BalanceLinear, BalanceParabola, BalanceCubic };
constexpr int WidestBalanceStep = 5;
constexpr double AnyDistance = 10000;         // a limit for TContourDistance that no plate reaches

double BalanceWeight(int transition, double toContour, double toRidge);        // 0 to 1; it falls as the ridge gets farther
std::string_view BalanceTransitionIcon(int transition);
TObjectRow BalanceTransitionRow(int& transition);
// Every so many cells are computed, the others interpolated. False: stopped by the user.
bool FillInsideInSteps(TReliefGrid& grid, std::span<const TVectorRecord> contours, const THeightAt& heightAt, int columnStep);
