#pragma once

#include "support/Language.h"
#include "support/TestCase.h"
#include "support/User.h"

#include <QPointer>

#include <gtest/gtest.h>

namespace tour {

// Runs one test case in one language.
class UiTest : public testing::Test
{
public:
    UiTest(const TestCase &testCase, Language language);

protected:
    void TestBody() override;

private:
    void open();

    const TestCase &m_testCase;
    const Language m_language;
    User m_user;
    QPointer<QWidget> m_window; // touched on the GUI thread
};

// Saves a screenshot at the first failure.
class FailureScreenshot : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo &test) override;
    void OnTestPartResult(const testing::TestPartResult &result) override;

    bool m_taken = false;
};

} // namespace tour
