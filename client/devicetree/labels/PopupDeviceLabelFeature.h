#pragma once

#include "devicetree/labels/Label.h"
#include "restmgr/RequestGuard.h"

#include <QFuture>
#include <QWidget>

class QCheckBox;

// A check list of labels, for one camera or for the order by label; the content of a WgtPopup. It applies the choice
// when it is hidden.
class PopupDeviceLabelFeature : public QWidget
{
    Q_OBJECT

public:
    explicit PopupDeviceLabelFeature(QWidget *parent = nullptr);

    // These ask the service, and handle events for a moment meanwhile. Until the response is there, if need be in the
    // open menu, the list shows what is known. False when the menu must not be shown, as the user has signed out
    // meanwhile.
    bool leftClickedShowWgt(const QString &devId);  // the camera's own labels
    bool rightClickedShowWgt(const QString &devId); // all labels of the organisation
    bool labelSortShowWgt();

signals:
    void signalResized();

protected:
    void hideEvent(QHideEvent *event) override;

private slots:
    void onClickedLabel();

private:
    enum class Purpose { OwnLabels, AllLabels, SortOrder };

    // Nothing where it was not asked for, or could not be read.
    struct Found
    {
        std::optional<Labels> ofDevice, ofOrganisation;
        int maximum = 0;
    };

    bool prepare(Purpose purpose, const QString &deviceId);
    void showKnown(Purpose purpose);
    void fill(Purpose purpose, const Found &found, const RequestGuard &opening);
    void clearRows();
    void fitToRows();
    void addRow(const Label &label, Purpose purpose);
    void addMessage(const char *name, const QString &text);
    std::optional<Label> findLabel(int id) const;
    void saveDeviceLabels();
    void saveSortOrder();

    QWidget *const m_list;
    RequestSeries m_openings;
    QString m_deviceId; // empty for the sort order
    Labels m_rows;
    Labels m_deviceLabels;    // as they were at the opening; not all need have a row
    QVariantList m_selection; // label ids, in the order in which they were chosen
    int m_maxLabels = 0;      // 0 while unknown

    // Set while the menu is open and its labels have been read. Otherwise there is nothing to save.
    std::optional<RequestGuard> m_opening;
    QFuture<void> m_saving; // of the last choice
};
