#pragma once

#include <QScrollArea>

class QVBoxLayout;
class WgtAddBtn;
class WgtConfig;

// The phone numbers of an offline alarm. The operator can add up to five, and cannot delete the first loaded one.
class PhoneList : public QScrollArea
{
    Q_OBJECT

public:
    explicit PhoneList(QWidget *parent = nullptr);

    void setPhones(const QStringList &phones);
    QStringList phones() const; // without empty rows

    bool hasError() const;
    void markRefused(const QString &phone);

private:
    void appendRow(const QString &phone);
    void slotWgtDel(WgtConfig *item);
    void slotEditFinished();
    void listClear();

    QVBoxLayout *m_layout;
    WgtAddBtn *const m_addRow;
    QList<WgtConfig *> m_rows;
};
