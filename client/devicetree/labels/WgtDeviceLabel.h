#pragma once

#include "devicetree/labels/Label.h"

#include <QModelIndex>
#include <QPointer>
#include <QWidget>

class FlowLayout;
class LabelChip;
class ModelStore;
class QCheckBox;
class QLineEdit;
class QPushButton;
class QStackedWidget;
class StoreDelegateBase;

// The label editor: it creates and deletes the custom labels of the account's organisation, and gives the ticked labels
// to the ticked cameras. The content of a WgtModalBase; each opening has an editor of its own.
//
// Its widgets are built in WgtDeviceLabel_form.cpp, and the cameras are chosen in WgtDeviceLabel_devices.cpp.
class WgtDeviceLabel : public QWidget
{
    Q_OBJECT

public:
    explicit WgtDeviceLabel(QWidget *parent = nullptr);

    // Loads the labels and starts loading the tree. It handles events while it waits for the service.
    void ShowWgt();

    // Fits the label area to its rows; call it once the editor has its size.
    void adjustWgtLabelHeight();

signals:
    void signalClose();

public slots:
    void onBtnDetermine();
    void onBtnCancel();
    void onLoginout();

    void onClickedLabel();
    void onBtnCustomClicked();
    void onBtnTextDetermine();
    void onBtnTextCancel();
    void onDeleteLabel();
    void onConfirmDeleteLabelWgt();

    void onChangeStoreTreeCheckBox(QModelIndex aIndex);
    void onChangeListViewCheckBox(QModelIndex aIndex);
    void onAddOrDelBtns();
    void onSelectListViewAllDevice();

private:
    void _InitializeWidget();
    void _InitializeConfirmDeleteWgt();
    QWidget *makeLabelArea();
    QWidget *makePresetRow();
    QWidget *makeAddControl();
    QWidget *makeSourceTree();
    QWidget *makeSelectedList();

    void listChosenCameras();
    void fromPlatformGetCustomLabel(const QString &storeId);
    void addCustomLabel(const QString &name, int labelId);
    void removeChip(LabelChip *chip);
    void removeNewChips();
    bool createNewLabels();                     // false after it has reported a failure
    bool keepCreated(const QJsonObject &reply); // the same; gives the chips the ids of the labels in the response
    Labels collectLabels(bool tickedOnly) const;

    QList<QCheckBox *> m_presets;
    QList<LabelChip *> m_chips; // in the order shown
    QPointer<LabelChip> m_chipToDelete;
    bool m_hasLabelList = false;   // the service has sent it
    bool m_mayHaveCreated = false; // the response to the last creation is missing
    LabelLimits m_limits;

    QWidget *m_labelArea = nullptr;
    FlowLayout *m_pFlowLayout = nullptr; // the presets, the chips and the add control
    QStackedWidget *m_pStackedCustom = nullptr;
    QLineEdit *m_newName = nullptr;
    QWidget *m_pWgtConfirmDelete = nullptr;

    StoreDelegateBase *m_tree = nullptr;
    ModelStore *m_pListModel = nullptr;
    QCheckBox *m_selectAll = nullptr;
    QPushButton *m_pBtnAddDev = nullptr;
};
