#pragma once

namespace torvex::gpu {

// For a driver that draws without a graphics card. It fills no pixel before it has worked on all vertices of a view, and
// has nothing to do for its other threads meanwhile. From now on they begin after every 16,000 triangles.
// Called before the library's engine is made.
void FillPixelsEarly();

}  // namespace torvex::gpu
