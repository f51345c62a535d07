// The main routine of every test program. Each test starts in an empty writable folder of its own, with the
// user's folders inside it and the default settings, and Qt draws without a display.

#include <gtest/gtest.h>

#if defined(QT_CORE_LIB)
#include "QtWarnings.h"
#endif

#include <cstdlib>
#include <filesystem>

#if defined(QT_WIDGETS_LIB)
#include <QApplication>
#elif defined(QT_GUI_LIB)
#include <QGuiApplication>
#elif defined(QT_CORE_LIB)
#include <QCoreApplication>
#endif

namespace {

// Removed with all that the tests left in it.
class TestFolder
{
public:
    TestFolder()
    {
        std::string pattern = std::filesystem::temp_directory_path() / "dorvik-test-XXXXXX";
        m_path = mkdtemp(pattern.data());
        for (const char *variable : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
            setenv(variable, m_path.c_str(), 1);
        setenv("DORVIK_WRITABLE_FOLDER", (m_path / "program").c_str(), 1);
        std::filesystem::create_directory(m_path / "program");
        unsetenv("DORVIK_DEPLOYMENT");
        // Without an address SDL starts a bus, from a fork of the test in which AddressSanitizer may wait forever.
        setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
    }

    ~TestFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }

private:
    std::filesystem::path m_path;
};

} // namespace

int main(int argc, char **argv)
{
    testing::InitGoogleTest(&argc, argv);
    if (testing::GTEST_FLAG(list_tests))
        return RUN_ALL_TESTS();

    const TestFolder folder;
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
#if defined(QT_WIDGETS_LIB)
    const QApplication application(argc, argv);
#elif defined(QT_GUI_LIB)
    const QGuiApplication application(argc, argv);
#elif defined(QT_CORE_LIB)
    const QCoreApplication application(argc, argv);
#endif
#if defined(QT_CORE_LIB)
    failOnQtWarnings();
#endif
    return RUN_ALL_TESTS();
}
