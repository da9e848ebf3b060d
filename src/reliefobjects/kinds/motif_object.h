// What the kinds share that repeat a motif: its number, the file that goes with it, the rows that choose both, and its picture.
#pragma once
#include "reliefobjects/kernels/pattern_lattice.h"
#include "reliefobjects/kernels/pattern_stamps.h"
#include "reliefobjects/object_rows.h"

constexpr int ReliefPattern = -1;             // in place of a shape's number
constexpr TValueRange MotifScaleRange{0.1f, 10};
struct TMotifScale { float x = 1, y = 1, z = 1; };

class TMotifObject : public TReliefObject {
public:
    using TReliefObject::TReliefObject;

    bool Follows(const TPlaneMap& map) const override;     // a motif stays upright, so this depends on its shape
    bool Check() override;
    bool HasBox() const override { return true; }
    void DrawBox(const TScreenRegion& box) override;
    TObjectSummary Summary() override;

protected:
    int pattern = 1;
    float baseHeight = 0;

    virtual int PatternCount() const { return StampCount; }
    virtual TMotif MotifOfShape(int shape) const { return MotifOfStamp(shape); }
    TMotif Motif() const { return pattern == ReliefPattern ? TMotif{ReliefMotif} : MotifOfShape(pattern); }
    std::string& MotifFile();                 // each family keeps its own while the dialog lasts

    TObjectRow ModeRow();                     // a relief or a shape
    TObjectRow MotifRow();
    TObjectRow ProfileRow();

    std::optional<TStamp> LoadStamp();        // none: refused
    bool RefuseTooMany();

private:
    void ChooseShape();
    void DrawShapePicture() const;

    std::string reliefFile, lineProfile, mirrorProfile, noFile;
    int lastShape = 1;
    TScreenRegion shownIn;
};

void HoldWithin(float& value, TValueRange range);
void ScaleValues(TPropertyValues& line, TMotifScale& scale);
