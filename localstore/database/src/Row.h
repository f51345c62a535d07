/*
 * Reads the columns of a database row into variables, with the conversion chosen by the type of
 * each target.
 */
#pragma once

#include <Pennock/TextField.h>

#include <QSqlQuery>
#include <QVariant>

// Hands out the columns of a query's current row, one after another:
//
//     Row(query) >> user.id >> user.user_name;
class Row
{
public:
    explicit Row(const QSqlQuery &query) : m_query(query) {}

    Row &operator>>(std::int32_t &number)
    {
        number = next().toInt();
        return *this;
    }

    Row &operator>>(bool &flag)
    {
        flag = next().toInt() != 0;
        return *this;
    }

    Row &operator>>(QString &text)
    {
        text = next().toString();
        return *this;
    }

    template <std::size_t width>
    Row &operator>>(char (&field)[width])
    {
        setText(field, next().toByteArray());
        return *this;
    }

private:
    // Each call moves on by one column and nothing moves back, so every row of a result needs a
    // new Row. A NULL becomes 0, false or an empty text.
    QVariant next() { return m_query.value(m_column++); }

    const QSqlQuery &m_query;
    int m_column = 0;
};
