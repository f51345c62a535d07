#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the face library of a branch.
class AbnormalFaceBaseLibraryWgt : public UnavailablePage
{
    Q_OBJECT

public:
    using UnavailablePage::UnavailablePage;

    void setOrganization(const QString & /*orgId*/, const QString & /*orgName*/) {}
};
