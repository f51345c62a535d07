#include "support/UiTest.h"
#include "support/WholeClient.h"
#include "support/WindowList.h"

#include <widgets/theme/Theme.h>

#include <QtWarnings.h>

#include <QApplication>

#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <thread>

#include <unistd.h>

namespace {

constexpr auto usage = R"(dorvik-tour [--gtest_filter=ZoneEditor.*]   goes through the windows on a virtual desktop
dorvik-tour --here                          does so on this display, with its mouse and keyboard
dorvik-tour --by-hand                       lists the windows, so that you can try them
)";

void registerTests()
{
    for (const tour::TestCase *testCase : tour::TestCase::all())
        for (const tour::Language language : {tour::Language::English, tour::Language::Chinese})
            testing::RegisterTest(testCase->name, nameOf(language), nullptr, nullptr, __FILE__, __LINE__,
                                  [=]() -> testing::Test * { return new tour::UiTest(*testCase, language); });
}

int startOnVirtualDesktop(std::vector<char *> command)
{
    command.insert(command.begin(), const_cast<char *>(VIRTUAL_DESKTOP));
    execv(VIRTUAL_DESKTOP, command.data());
    std::perror(VIRTUAL_DESKTOP);
    return EXIT_FAILURE;
}

int runTests()
{
    testing::UnitTest::GetInstance()->listeners().Append(new tour::FailureScreenshot);
    testing::GTEST_FLAG(fail_fast) = true; // a dialog that a failed test leaves open would block the next
    return RUN_ALL_TESTS();
}

// Does not return if the filter names exactly one test, and that one needs the whole client.
void startClientIfAskedFor(int &argc, char **argv)
{
    for (const tour::TestCase *testCase : tour::TestCase::all())
        for (const tour::Language language : {tour::Language::English, tour::Language::Chinese})
            if (testCase->needsClient() &&
                testing::GTEST_FLAG(filter) == std::string(testCase->name) + '.' + nameOf(language))
                tour::runWithClient(*testCase, language, argc, argv, runTests);
}

// The tests run on a thread of their own, while the windows live on this one.
int goThroughWindows()
{
    tour::becomeGuiThread();
    int result = EXIT_FAILURE;
    std::thread testThread([&] {
        result = runTests();
        tour::inGui([] { QApplication::quit(); });
    });
    QApplication::exec();
    testThread.join();
    return result;
}

} // namespace

int main(int argc, char **argv)
{
    const std::vector<char *> command(argv, argv + argc + 1);
    testing::InitGoogleTest(&argc, argv);
    registerTests();
    if (testing::GTEST_FLAG(list_tests))
        return RUN_ALL_TESTS();

    const std::string mode = argc > 1 ? argv[1] : "";
    if (!mode.empty() && mode != "--here" && mode != "--by-hand") {
        std::cerr << usage;
        return EXIT_FAILURE;
    }
    if (mode != "--by-hand")
        unsetenv("DORVIK_DEPLOYMENT"); // as in other tests the default settings hold
    if (mode.empty() && !std::getenv("DORVIK_VIRTUAL_DESKTOP"))
        return startOnVirtualDesktop(command);

    failOnQtWarnings();
    if (mode.empty())
        startClientIfAskedFor(argc, argv);

#ifdef __SANITIZE_ADDRESS__
    qputenv("QT_XCB_GL_INTEGRATION", "none"); // drivers of graphics cards leak, and would hide our own leaks
#endif
    QApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
    QApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    const QApplication application(argc, argv);
    applyTheme();
    if (mode == "--by-hand")
        return tour::showWindowList();
    QApplication::setQuitOnLastWindowClosed(false);
    return goThroughWindows();
}
