#pragma once

namespace Fennick {

// What a drag does.
enum InteractionMode { ModeIdle, ModeRubberBand, ModeMove, ModeResize, ModeRotate, ModeEditPoint };

// There is one mouse, so all tools and all canvases share what it is doing.
inline InteractionMode g_interactionMode = ModeIdle;
inline int g_activeHandle = 0;

// A new number for each press. The changes of one gesture are undone in one step.
inline int g_gesture = 0;

} // namespace Fennick
