#pragma once

#include <QWidget>

// PLACEHOLDER: the tree of branches beside the face library.
class JxSelectOrganization : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    void RefreshRoot() {}

signals:
    void signalStoreNodeDoubleClick(QString orgId, QString orgName);
};
