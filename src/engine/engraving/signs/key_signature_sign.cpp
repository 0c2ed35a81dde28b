#include "engine/engraving/signs/signs.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

// Characters have no room of their own at their sides, and the stems of naturals would meet.
constexpr OVPU kBetweenSigns = 2, kBetweenNaturals = 5;

OVPU DrawKeySignature(const EKeySig& key, OVPU x, OVPU y, int16_t clef, const STAFFSPEC& definition,
                      const EKeySig* previous, SignMode mode, ERECT* drawn) {
    if (definition.has(kStaffHidesKeys)) return x;
    const SAVEFONT font;
    setfont(kFontKeySignatures);
    const OVPU half_space = definition.GetLineSpacing() / 2;
    const OVPU start = x + OVPU(DefMusSepar.beforeKey);
    OVPU at = start;
    const auto draw = [&](const EKeySig& order, int i, int amount) {
        AccidentalSign sign;
        sign.amount = int16_t(amount);
        sign.ofKeySignature = true;
        if (at != start) at += amount ? kBetweenSigns : kBetweenNaturals;
        at = DrawAccidental(sign, at, y + order.GetKeyAccidentalPosition(i, clef) * half_space, key, mode);
    };

    int16_t letter = 0, amount = 0;
    if (previous && uDOkeyCANCEL) {
        for (int i = 0; i < previous->CountKeyAccidentals(); ++i) {
            if (!previous->GetKeyAccidental(i, letter, amount)) continue;
            // What the new key alters the same way needs no natural.
            if (key.GetAlteration(letter) * amount <= 0) draw(*previous, i, 0);
        }
        if (at != start && key.CountKeyAccidentals()) at += OVPU(DefMusSepar.afterKeyCancel);
    }
    for (int i = 0; i < key.CountKeyAccidentals(); ++i)
        if (key.GetKeyAccidental(i, letter, amount)) draw(key, i, amount);
    if (at == start) return x;
    if (drawn) *drawn = {start, y, at, y - 4 * definition.GetLineSpacing()};
    return at + OVPU(DefMusSepar.afterKey);
}
