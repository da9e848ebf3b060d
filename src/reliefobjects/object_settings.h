// Small commands around the relief objects: their settings, the two palettes of kinds, and the height under the pointer.
#pragma once

void ReliefObjectSettingsCommand();
void EditVEZParameters();
void PatternObjectPalette();
void SpecialFormsPalette();
void RunReliefHeightProbe();
