// Rhinestones: points in a layer of their own, which then become circles or the holes of a stencil.
#pragma once

void RunRhinestonePlacement();                // 803
