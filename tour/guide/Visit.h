#pragma once

#include "guide/Language.h"
#include "guide/Person.h"
#include "guide/Stop.h"

#include <QPointer>

#include <gtest/gtest.h>

namespace tour {

// A test: one stop, visited in one language.
class Visit : public testing::Test
{
public:
    Visit(const Stop &stop, Language language);

protected:
    void TestBody() override;

private:
    void open();

    const Stop &m_stop;
    const Language m_language;
    Person m_person;
    QPointer<QWidget> m_window; // touched on the GUI thread
};

// Saves a screenshot at the first failure.
class FailurePicture : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo &test) override;
    void OnTestPartResult(const testing::TestPartResult &result) override;

    bool m_taken = false;
};

} // namespace tour
