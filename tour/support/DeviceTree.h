#pragma once

#include "support/User.h"

#include <QModelIndex>

// Rows of the trees that list branches, cameras and polling tasks. `name` is the tree's object name.
namespace tour {

// Invalid while the row is not loaded.
QModelIndex findRow(const QAbstractItemModel *model, const QString &id);

// Waits until the row is shown. A negative x counts from the right.
Spot row(User &user, const char *name, const QString &id, int x = 110);

void openBranches(User &user, const char *name, const QStringList &ids);

} // namespace tour
