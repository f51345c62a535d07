#pragma once

#include <string>

// Drawn images of people who do not exist, as JPEG files. The same number always gives the same face.
namespace testbed::portraits {

// As in a face library: 300x400, on a plain background.
std::string photo(int face);

// As a camera sees it: 180x240, darker and off centre. `sighting` varies the view.
std::string snapshot(int face, int sighting);

// A red pattern that stands for an abnormal health code.
std::string healthCode();

} // namespace testbed::portraits
