// Small PDF documents.
#pragma once

#include <QByteArrayList>

// The objects get the numbers from 1. The first is the catalogue.
inline QByteArray MakePdf(const QByteArrayList& objects)
{
    const QByteArray count = QByteArray::number(objects.size() + 1);
    QByteArray pdf = "%PDF-1.4\n";
    QByteArray places = "xref\n0 " + count + "\n0000000000 65535 f \n";
    for (int number = 1; const QByteArray& object : objects) {
        places += QByteArray::number(pdf.size()).rightJustified(10, '0') + " 00000 n \n";
        pdf += QByteArray::number(number++) + " 0 obj " + object + " endobj\n";
    }
    return pdf + places + "trailer <</Size " + count + " /Root 1 0 R>>\nstartxref\n" +
           QByteArray::number(pdf.size()) + "\n%%EOF";
}
