// What has to be milled before what, as the plate holds it only until it is cut loose.
#pragma once
#include "documents/layers_to_mill.h"

void PutPartsLast(const TTextStore& texts, TLayersToMill& job);
TVectorArray WithCoreHolesFirst(const TVectorArray& job);
