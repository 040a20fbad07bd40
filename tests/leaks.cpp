// The address sanitizer also reports what the system's graphics and desktop libraries never free. That isn't ours.
#if __has_feature(address_sanitizer)

// Libraries stay loaded, or a leak couldn't name the one it comes from.
extern "C" int dlclose(void*) { return 0; }

extern "C" const char* __lsan_default_suppressions() {
    return "leak:libGLX\nleak:libGL\nleak:libdbus\nleak:libX11\nleak:_dri.so\nleak:libLLVM\n";
}

#endif
