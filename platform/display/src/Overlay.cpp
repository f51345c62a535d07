/*
 * Paints rectangles, outlines and text directly into the 32-bit pixels of a canvas. Shapes are
 * first cut down by intersection(), which lets the pixel loops run without bounds checks. An
 * outline is four fills, while a label is decoded from UTF-8, rendered glyph by glyph with
 * FreeType and blended over the picture. The loaded fonts are shared by the whole process, and a
 * label holds their lock until its last glyph is drawn.
 */
#include "Overlay.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <map>
#include <mutex>

namespace display {
namespace {

// The fonts of all windows. FreeType faces cannot be used by two threads at once.
class Fonts
{
public:
    std::mutex mutex; // held while a face is looked up or used

    Fonts() { FT_Init_FreeType(&m_library); }

    // The caller holds the mutex for as long as it uses the face. A failed load stays in the map
    // as null, so the search is not repeated for every label.
    FT_Face face(const std::string &family)
    {
        const auto [entry, isNew] = m_faces.emplace(family, nullptr);
        if (isNew)
            entry->second = load(family);
        return entry->second;
    }

private:
    FT_Face load(const std::string &family)
    {
        FcPattern *wanted = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, family.c_str(), FC_WEIGHT, FcTypeInteger,
                                           FC_WEIGHT_MEDIUM, nullptr);
        // Fontconfig expects both substitutions before a match; they apply the configured aliases
        // and fill in defaults.
        FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
        FcDefaultSubstitute(wanted);
        FcResult result;
        FT_Face face = nullptr;
        if (FcPattern *found = FcFontMatch(nullptr, wanted, &result)) {
            FcChar8 *file = nullptr;
            int index = 0;
            FcPatternGetInteger(found, FC_INDEX, 0, &index);
            // The file name belongs to the pattern, so the face has to be opened before the
            // pattern is destroyed. The index selects a face in a file that holds several.
            if (FcPatternGetString(found, FC_FILE, 0, &file) == FcResultMatch)
                FT_New_Face(m_library, reinterpret_cast<const char *>(file), index, &face);
            FcPatternDestroy(found);
        }
        FcPatternDestroy(wanted);
        return face;
    }

    FT_Library m_library = nullptr;
    std::map<std::string, FT_Face> m_faces;
};

Rect boundsOf(const Canvas &canvas)
{
    return {0, 0, canvas.size.width, canvas.size.height};
}

// Mixes each channel by coverage, from 0 to 255: 200 below and 100 above at coverage 51 give (200
// * 204 + 100 * 51) / 255 = 180. The alpha of both inputs is ignored and the result is opaque.
uint32_t blend(uint32_t below, uint32_t above, uint32_t coverage)
{
    uint32_t result = 0xFF000000;
    for (const int shift : {0, 8, 16})
        result |= ((below >> shift & 255) * (255 - coverage) + (above >> shift & 255) * coverage) / 255 << shift;
    return result;
}

// Draws only 8-bit grey bitmaps; for other pixel modes the loop ends before its first row. Bitmap
// positions count from the uncut corner, so a glyph at left = -3 that is clipped at 0 starts with
// its column 3.
void drawGlyph(const Canvas &canvas, const FT_Bitmap &glyph, int left, int top, const Rect &clip, uint32_t colour)
{
    const Rect area = intersection({left, top, int(glyph.width), int(glyph.rows)}, clip);
    for (int y = area.y; glyph.pixel_mode == FT_PIXEL_MODE_GRAY && y < area.y + area.height; ++y) {
        for (int x = area.x; x < area.x + area.width; ++x)
            canvas.row(y)[x] = blend(canvas.row(y)[x], colour, glyph.buffer[(y - top) * glyph.pitch + x - left]);
    }
}

} // namespace

// Adds in 64 bits, because position plus size may exceed an int. Rectangles that merely touch give
// an empty one. {0, 0, 100, 50} and {90, 40, 20, 20} share {90, 40, 10, 10}.
Rect intersection(const Rect &a, const Rect &b)
{
    const int left = std::max(a.x, b.x), top = std::max(a.y, b.y);
    const int64_t right = std::min(int64_t(a.x) + a.width, int64_t(b.x) + b.width);
    const int64_t bottom = std::min(int64_t(a.y) + a.height, int64_t(b.y) + b.height);
    return right > left && bottom > top ? Rect{left, top, int(right - left), int(bottom - top)} : Rect{};
}

void fill(const Canvas &canvas, const Rect &rect, uint32_t colour)
{
    const Rect area = intersection(rect, boundsOf(canvas));
    for (int y = area.y; y < area.y + area.height; ++y)
        std::fill_n(canvas.row(y) + area.x, area.width, colour);
}

void draw(const Canvas &canvas, const Box &box)
{
    // The lines are centred on the edges: for {10, 10, 100, 50} and a width of 4, outer is {8, 8,
    // 104, 54} and the right line covers 108 to 111.
    const int line = box.lineWidth;
    const Rect outer{box.rect.x - line / 2, box.rect.y - line / 2, box.rect.width + line, box.rect.height + line};
    fill(canvas, {outer.x, outer.y, outer.width, line}, box.colour);
    fill(canvas, {outer.x, outer.y + box.rect.height, outer.width, line}, box.colour);
    fill(canvas, {outer.x, outer.y, line, outer.height}, box.colour);
    fill(canvas, {outer.x + box.rect.width, outer.y, line, outer.height}, box.colour);
}

void draw(const Canvas &canvas, const Label &label)
{
    const Rect clip = intersection(label.rect, boundsOf(canvas));
    if (clip.isEmpty())
        return;

    static Fonts &fonts = *new Fonts; // players may still draw while the process exits
    const std::lock_guard lock(fonts.mutex);
    const FT_Face face = fonts.face(label.fontFamily);
    // The unit is 1/64 pixel, and the height spans ascender to descender, so a line of text fits
    // the label. It is requested each time because labels of other heights share the face.
    FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_REAL_DIM, 0, FT_Long(label.rect.height) * 64, 0, 0};
    if (!face || FT_Request_Size(face, &size) != 0)
        return;

    const int baseline = label.rect.y + int(face->size->metrics.ascender / 64);
    int x = label.rect.x;
    for (size_t position = 0; position < label.text.size();) {
        FcChar32 character = 0;
        const int length = FcUtf8ToUcs4(reinterpret_cast<const FcChar8 *>(&label.text[position]), &character,
                                        int(label.text.size() - position));
        // Malformed UTF-8 gives no positive length; skipping one byte then keeps the loop moving.
        position += std::max(length, 1);
        if (length <= 0 || FT_Load_Char(face, character, FT_LOAD_RENDER) != 0)
            continue;
        const FT_GlyphSlot glyph = face->glyph;
        drawGlyph(canvas, glyph->bitmap, x + glyph->bitmap_left, baseline - glyph->bitmap_top, clip, label.colour);
        x += int(glyph->advance.x / 64);
    }
}

} // namespace display
