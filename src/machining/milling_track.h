// What the tools will cut, drawn as wide as it will be: of the selection, or of all layers that are shown, with their texts.
// It stays until the next redraw; the drawing isn't changed.
#pragma once

void ShowMillingTrack();                      // 1306
