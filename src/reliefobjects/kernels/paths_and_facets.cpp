#include "reliefobjects/kernels/paths_and_facets.h"

#include "shell/services/not_built.h"

bool ComputeReliefFromVectors(std::string_view, const TPathRelief&)
{
    NotBuilt("ComputeReliefFromVectors");
    return false;
}
