#include "fonts/editor/font_transforms.h"

#include "fonts/editor/glyph_view.h"
#include "fonts/glyph_shapes.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "ui/widgets/operation_menu.h"

namespace {

// The change returns the glyph's new width.
void ChangeGlyphs(const std::function<float(TVectorArray& glyph, float width)>& change)
{
    for (int character = FirstGlyph; character <= LastGlyph; character++) {
        if (!GlyphDefined(character)) continue;
        auto glyph = GlyphRecords(character);
        const float width = change(glyph, GlyphWidth(character));
        SetGlyph(character, glyph, width);
    }
}

void ChangeEditedGlyph(TVectorArray (*changed)(const TVectorArray&))
{
    FontEditor.glyph = changed(FontEditor.glyph);
    SetGlyphEditBox();
}

void RepairAllGlyphs()
{
    ChangeGlyphs([](TVectorArray& glyph, float width) {
        glyph = RepairGlyphOrientation(glyph);
        return width;
    });
    if (SaveEditedFont()) ChangeEditedGlyph(RepairGlyphOrientation);
}

std::string BackupOfFont() { return ReplaceExtension(FontEditor.font, ".BAK"); }

}  // namespace

void ScaleFont(float raisedBy, float factor)
{
    ChangeGlyphs([&](TVectorArray& glyph, float width) {
        ScaleGlyph(glyph, raisedBy, factor);
        return width;
    });
}

void NormaliseFont()
{
    constexpr float narrowestBlank = 1;
    const float blank = GlyphWidth(' ');
    ChangeGlyphs([](TVectorArray& glyph, float) { return NormaliseGlyph(glyph); });
    SetGlyph(' ', GlyphRecords(' '), blank <= narrowestBlank && GlyphDefined('E') ? GlyphWidth('E') : blank);
}

void TransformFont()
{
    struct T {
        float raisedBy = 0, factor = 1;
        bool normalises = true;
    } change;
    if (!LoadEditedFont()) return;
    if (!EditSettings(change, 423, {{425, &T::raisedBy, Row::Number(-10, 10)}, {426, &T::factor, Row::Number(0.1f, 10)}, {1101, &T::normalises}})) return;
    const bool scales = change.raisedBy != 0 || change.factor != 1;
    if ((!scales && !change.normalises) || !CopyFileBytes(FontEditor.font, BackupOfFont())) return;
    if (scales) ScaleFont(change.raisedBy, change.factor);
    if (change.normalises) NormaliseFont();
    if (SaveEditedFont()) ShowFontOverview();
}

void DeleteFontBackup()
{
    if (!FontEditor.font.empty()) DeleteFileIfThere(BackupOfFont());
}

void GlyphOperationsMenu()
{
    if (!LoadEditedFont()) return;
    RunOperationMenu(4509, {
        {1627, "SortUmkehr",  [] { ChangeEditedGlyph(ReversedGlyph); }},
        {1628, "SortInnAuss", [] { ChangeEditedGlyph(RepairGlyphOrientation); }},
        {1629, "SortInnAuss", RepairAllGlyphs},
    });
}
