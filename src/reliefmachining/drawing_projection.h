// The second road of the relief wizard: a drawing from a file is placed on the relief and engraved along its surface.
// It lies in memory and shows over the relief for as long as this lives. Each change of it drops the relief's paths.
#pragma once
#include "edit/overlay.h"
#include "services/vector_records.h"

class TDrawingProjection {
public:
    TDrawingProjection();

    static bool Serves(int command);
    void Run(int command);                    // 8760 is the menu of all others

private:
    struct TCommand;
    static const TCommand Commands[];

    void Menu();
    void Load();
    void Centre();
    void Move();
    void Shift();
    void Scale();
    void Stretch();
    void Project();
    void ShowPaths();
    void ShowPathsAsBefore();
    void Export();

    void MoveBy(float x, float y);
    void ScaleBy(float x, float y);
    void Changed();

    TVectorArray drawing;
    TVectorRecord2D origin;                   // where that of its file has got to
    TOverlay overlay;
};
