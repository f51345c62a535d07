#pragma once

#include "core/models/TreeNodes.h"

#include <QAbstractItemModel>
#include <QMultiHash>

#include <algorithm>
#include <utility>

// The base of the client's read-only tree models. It owns the nodes, announces every change to the views and finds a
// node by its key in constant time. Delegates paint from the nodes, so the data roles carry next to nothing.
// GUI thread only.
template <typename Node>
class ModelTree : public QAbstractItemModel
{
public:
    using QAbstractItemModel::QAbstractItemModel;
    using QObject::parent;

    QModelIndex index(int row, int column, const QModelIndex &parent = {}) const override
    {
        if (!hasIndex(row, column, parent))
            return {};
        return createIndex(row, column, childrenOf(Node::of(parent))[row].get());
    }

    QModelIndex parent(const QModelIndex &child) const override
    {
        return child.isValid() ? indexOf(Node::of(child)->parent) : QModelIndex();
    }

    int rowCount(const QModelIndex &parent = {}) const override { return int(childrenOf(Node::of(parent)).size()); }
    int columnCount(const QModelIndex & = {}) const override { return 1; }
    QVariant data(const QModelIndex &, int = Qt::DisplayRole) const override { return {}; }

protected:
    using Info = decltype(Node::info);
    using Nodes = typename Node::List;
    using Key = QPair<int, QString>; // a kind of node and its id

    // Announces a layout change for as long as it lives; nested ones count as one. Selections and expanded rows follow
    // the nodes that were moved meanwhile.
    class LayoutChange
    {
    public:
        explicit LayoutChange(ModelTree *model) : m_model(model)
        {
            if (m_model->m_layoutChanges++ == 0)
                emit m_model->layoutAboutToBeChanged();
        }
        ~LayoutChange()
        {
            if (--m_model->m_layoutChanges == 0)
                m_model->finishLayoutChange();
        }
        Q_DISABLE_COPY(LayoutChange)

    private:
        ModelTree *m_model;
    };

    // What findNode finds the node by. It must not change while the node is in the tree.
    virtual Key keyOf(const Node &node) const = 0;

    // In all functions below a null parent stands for the top level.
    const Nodes &childrenOf(const Node *parent) const { return parent ? parent->children : m_topLevel; }
    QModelIndex indexOf(Node *node) const { return node ? createIndex(node->position, 0, node) : QModelIndex(); }

    // Null when there is none. Of several, the first that a depth-first walk meets when it visits the last child first.
    Node *findNode(const Key &key) const
    {
        Node *found = nullptr;
        for (auto match = m_nodesByKey.find(key); match != m_nodesByKey.end() && match.key() == key; ++match) {
            if (!found || walkOrder(*match) < walkOrder(found))
                found = *match;
        }
        return found;
    }

    // All nodes with this key. Those further down come first, so each may lose its children before the next is used.
    std::vector<Node *> findNodes(const Key &key) const
    {
        const QList<Node *> matches = m_nodesByKey.values(key);
        std::vector<Node *> found(matches.begin(), matches.end());
        std::sort(found.begin(), found.end(), [](const Node *a, const Node *b) { return a->level > b->level; });
        return found;
    }

    // The same as an index. `node` is only written when there is a match.
    QModelIndex findIndex(Node *&node, const Key &key) const
    {
        Node *const found = findNode(key);
        if (found)
            node = found;
        return indexOf(found);
    }

    void announceLayoutChange() { const LayoutChange change(this); }

    // Replaces the whole tree by these top-level nodes.
    void resetTree(std::vector<Info> topLevel = {}, int level = 0)
    {
        beginResetModel();
        m_nodesByKey.clear();
        m_topLevel.clear();
        attach(nullptr, std::move(topLevel));
        for (const auto &node : m_topLevel)
            node->level = level;
        endResetModel();
    }

    void appendChildren(Node *parent, std::vector<Info> children)
    {
        if (children.empty())
            return;
        const int first = int(childrenOf(parent).size());
        beginInsertRows(indexOf(parent), first, first + int(children.size()) - 1);
        attach(parent, std::move(children));
        endInsertRows();
    }

    void removeChildren(Node *parent, int first, int count)
    {
        if (count <= 0)
            return;
        beginRemoveRows(indexOf(parent), first, first + count - 1);
        detach(parent, first, count);
        endRemoveRows();
    }

    void replaceChildren(Node *parent, std::vector<Info> children)
    {
        removeChildren(parent, 0, int(childrenOf(parent).size()));
        appendChildren(parent, std::move(children));
    }

    // Like replaceChildren, but a child whose key stays keeps its node, its descendants and its selection.
    void mergeChildren(Node *parent, std::vector<Info> children)
    {
        QMultiHash<Key, int> missingRows;
        for (int row = int(children.size()) - 1; row >= 0; --row)
            missingRows.insert(keyOf(Node(children[row])), row);

        // The nodes that stay get their new row, the others none.
        const Nodes &nodes = childrenOf(parent);
        std::vector<int> newRows;
        for (const auto &node : nodes) {
            const Key key = keyOf(*node);
            newRows.push_back(missingRows.contains(key) ? missingRows.take(key) : -1);
        }
        for (int end = int(nodes.size()); end > 0;) {
            int first = end;
            while (first > 0 && newRows[first - 1] < 0)
                --first;
            removeChildren(parent, first, end - first);
            end = first - 1;
        }
        newRows.erase(std::remove(newRows.begin(), newRows.end(), -1), newRows.end());

        QList<int> addedRows = missingRows.values();
        std::sort(addedRows.begin(), addedRows.end());
        std::vector<Info> added;
        for (const int row : qAsConst(addedRows)) {
            added.push_back(children[row]);
            newRows.push_back(row);
        }
        appendChildren(parent, std::move(added));

        const LayoutChange change(this);
        for (const auto &node : nodes) {
            node->row = newRows[node->position];
            node->info = std::move(children[node->row]);
        }
        sortChildren(parent, [](const Node &a, const Node &b) { return a.row < b.row; });
    }

    // A stable sort. The comparison may use the `position` that the nodes had before.
    template <typename GoesBefore>
    void sortChildren(Node *parent, GoesBefore goesBefore)
    {
        const LayoutChange change(this);
        Nodes &nodes = listOf(parent);
        const auto compare = [&goesBefore](const auto &a, const auto &b) { return goesBefore(*a, *b); };
        if (std::is_sorted(nodes.begin(), nodes.end(), compare))
            return;
        std::stable_sort(nodes.begin(), nodes.end(), compare);
        renumber(nodes, 0);
        m_hasMovedNodes = true;
    }

    // These three announce nothing: they are for use inside a model reset.
    void attach(Node *parent, std::vector<Info> children)
    {
        Nodes &nodes = listOf(parent);
        for (Info &info : children) {
            auto node = std::make_unique<Node>(std::move(info));
            node->row = node->position = int(nodes.size());
            node->level = parent ? parent->level + 1 : 0;
            node->parent = parent;
            m_nodesByKey.insert(keyOf(*node), node.get());
            nodes.push_back(std::move(node));
        }
    }

    void detach(Node *parent, int first, int count)
    {
        Nodes &nodes = listOf(parent);
        for (int i = first; i < first + count; ++i)
            forget(nodes[i].get());
        nodes.erase(nodes.begin() + first, nodes.begin() + first + count);
        renumber(nodes, first);
    }

    void moveChild(Node *parent, int from, int to)
    {
        Nodes &nodes = listOf(parent);
        std::unique_ptr<Node> node = std::move(nodes[from]);
        nodes.erase(nodes.begin() + from);
        nodes.insert(nodes.begin() + to, std::move(node));
        renumber(nodes, std::min(from, to));
    }

private:
    Nodes &listOf(Node *parent) { return parent ? parent->children : m_topLevel; }

    static void renumber(const Nodes &nodes, int first)
    {
        for (int i = first; i < int(nodes.size()); ++i)
            nodes[i]->position = i;
    }

    static std::vector<int> walkOrder(const Node *node)
    {
        std::vector<int> path;
        for (; node; node = node->parent)
            path.insert(path.begin(), node->parent ? -node->position : node->position);
        return path;
    }

    void forget(Node *node)
    {
        m_nodesByKey.remove(keyOf(*node), node);
        for (const auto &child : node->children)
            forget(child.get());
    }

    void finishLayoutChange()
    {
        if (std::exchange(m_hasMovedNodes, false)) {
            const QModelIndexList before = persistentIndexList();
            QModelIndexList after;
            for (const QModelIndex &index : before)
                after.append(indexOf(Node::of(index)));
            changePersistentIndexList(before, after);
        }
        emit layoutChanged();
    }

    Nodes m_topLevel;
    QMultiHash<Key, Node *> m_nodesByKey;
    int m_layoutChanges = 0; // how many LayoutChange objects exist
    bool m_hasMovedNodes = false;
};
