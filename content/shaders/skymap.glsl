const float kMapRadius = 1.25;  // of the picture's edge; the horizon is at 1
