#pragma once

#include "devicetree/organisation/StoreDelegateBase.h"
#include "restmgr/RequestGuard.h"

// The branches and cameras that the last search has found, below a heading.
class SearchOrganization : public StoreDelegateBase
{
    Q_OBJECT

public:
    explicit SearchOrganization(QWidget *parent = nullptr);

public slots:
    void slotSetSearchResultInfo(QString strMsg);

private:
    RequestSeries m_searches;
};
