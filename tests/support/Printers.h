#pragma once

// Included ahead of every test source: shows Qt's values as text in the message of a failed check.

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <QVariant>
#include <ostream>

inline void PrintTo(const QString& text, std::ostream* out) {
    *out << (text.isNull() ? "(null)" : '"' + text.toStdString() + '"');
}
inline void PrintTo(const QByteArray& bytes, std::ostream* out) {
    *out << '"' << bytes.toPercentEncoding(" !\"#$&'()*+,/:;<=>?@[]^`{|}").toStdString() << '"';
}
inline void PrintTo(const QStringList& texts, std::ostream* out) {
    PrintTo(texts.join(QStringLiteral(" | ")), out);
}
inline void PrintTo(const QVariant& value, std::ostream* out) {
    *out << (value.typeName() ? value.typeName() : "nothing") << ' ';
    PrintTo(value.toString(), out);
}
