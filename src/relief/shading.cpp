#include "relief/shading.h"

#include "shell/services/not_built.h"

bool FinishReliefCalculation(const TReliefRendering&)
{
    NotBuilt("FinishReliefCalculation");
    return false;
}
