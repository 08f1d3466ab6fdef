/*
 * Shows one list of the refund package in the form its data takes: labelled amounts in a plain
 * table, rows in a data table, or just the notes if it has neither. The columns aren't written
 * here but built from the shared definition of the list, found by its kod, so a list gets new
 * columns through that definition.
 */
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { KDV_IADE_LISTE_TANIMLARI, type ListeKolonu } from '#shared/beyanname/kdv-iade/definitions.ts';
import { cellsOf } from '#shared/beyanname/kdv-iade/document.ts';
import type { IadeDosyaListesi } from '#shared/contracts/beyanname/kdv-iade-dosya.ts';
import { formatInteger } from '#shared/text/display.ts';

type Row = ReturnType<typeof cellsOf>;

const column = columnsOf<Row>();

/**
 * Turns a column definition into a table column by its tur: para becomes money, tarih a date, and
 * anything else text.
 */
function columnOf({ key, ad, tur }: ListeKolonu): DataColumn<Row> {
  // The computed key picks the cell of this column. Whatever isn't a number becomes null, so text
  // in an amount column never reaches the money column as a figure.
  if (tur === 'para')
    return column.money(ad, ({ [key]: minor }) => (typeof minor === 'number' ? minor : null));
  return (tur === 'tarih' ? column.date : column.text)(ad, (row) => String(row[key]));
}

/** One list of the refund package: what it is, what it lacks and its first rows. */
export function RefundList({ list }: { list: IadeDosyaListesi }) {
  const { kod, ad, durum, neden, nasilTamamlanir, satirlar, satirSayisi, kesildi, kalemler, kaynakOzeti } =
    list;
  const { aciklama, kolonlar } = KDV_IADE_LISTE_TANIMLARI.value[kod];
  // Built for every list but appended only when kesildi is set. It starts with a space because it
  // follows the full stop after kaynakOzeti. With 200 rows sent out of 1450, it says that the
  // first 200 are shown and that all 1450 are in the file.
  const cut = ` İlk ${formatInteger(satirlar.length)} satır gösteriliyor; ${formatInteger(satirSayisi)} satırın tümü dosyadadır.`;
  // Rows are identified by place, their index in satirlar. It is written after the spread of
  // cellsOf, so a cell of the same name couldn't replace it, and two rows with equal content still
  // get different ids.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-2">
      <p className="text-muted text-xs">{aciklama}</p>
      <NoteList
        tone={durum === 'eksik' ? 'warning' : 'info'}
        notes={[neden, nasilTamamlanir].filter((note) => note !== null)}
      />
      {kalemler.length > 0 && (
        <PlainTable
          caption={ad}
          headers={kolonlar.map((heading) => heading.ad)}
          className="[&_th:last-child]:text-right"
        >
          {kalemler.map(({ key, label, figure }) => (
            <tr key={key}>
              <th scope="row">{label}</th>
              <td>
                <MoneyCell figure={figure} />
              </td>
            </tr>
          ))}
        </PlainTable>
      )}
      {satirlar.length > 0 && (
        <DataTable
          caption={ad}
          exportable={false}
          data={satirlar.map((row, place): Row => ({ ...cellsOf(row), place }))}
          columns={kolonlar.map(columnOf)}
          getRowId={({ place }) => String(place)}
          toolbar={<span className="text-muted text-xs">{`${kaynakOzeti}.${kesildi ? cut : ''}`}</span>}
        />
      )}
    </div>
  );
}
