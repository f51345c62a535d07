// Leaks that tests ignore: Qt's offscreen plugin never frees its screen, and D-Bus loses a table when SDL unloads it.
// The web engine and the font cache that it fills are never torn down. x265 loses some of each encoder, and SDL one of
// PulseAudio's records with each change of a sound device.
extern "C" __attribute__((visibility("default"))) const char *__lsan_default_suppressions()
{
    return "leak:libqoffscreen.so\nleak:libdbus-1.so\nleak:libQt5WebEngineCore.so\nleak:libfontconfig.so\n"
           "leak:libx265.so\nleak:libpulse.so\n";
}
