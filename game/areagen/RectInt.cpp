/*
 * Turns a rectangle into text and names its fields for rec::Fields.
 */
#include "game/areagen/RectInt.hpp"

std::string RectInt::ToString() const { return str(xMin, ", ", yMin, ", ", width, ", ", height); }

void RectInt::fields(rec::Fields& v) { v("xMin", xMin)("yMin", yMin)("width", width)("height", height); }
