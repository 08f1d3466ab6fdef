/*
 * Arranges formal statements around the shared table: a two-sided balance sheet, an income
 * statement and the supplementary tables. Each view adds its notices and the basis text and passes
 * labels and display preferences down to ResmiTablo, which does the drawing.
 */
import { classes } from '#kit/classes.ts';
import { Notice } from '#kit/fields/notice.tsx';
import type { FormalStatementsView, FormalTableDto } from '#shared/contracts/analiz/analiz-resmi.ts';
import { ResmiTablo } from './formal-table.tsx';
import type { StatementPrefs } from './preferences.ts';

interface Labels {
  currentLabel: string;
  previousLabel?: string;
  prefs: StatementPrefs;
}

/** The balance sheet with what the company owns on the left and what pays for it on the right. */
export function TBilanco({ sheet, ...labels }: Labels & { sheet: FormalStatementsView['bilanco'] }) {
  // The order decides the sides: the first entry stands on the left. `heading` is also the React
  // key, so the two must differ.
  const sides = [
    { heading: 'Aktif (Varlıklar)', caption: `${sheet.title}: aktif (varlıklar)`, rows: sheet.aktif },
    { heading: 'Pasif (Kaynaklar)', caption: `${sheet.title}: pasif (kaynaklar)`, rows: sheet.pasif },
  ];
  // The sides stand next to each other only when the container, not the window, is wide enough. A
  // previous period adds a column to both tables, hence the larger breakpoint; below it they
  // stack.
  return (
    <div data-gorunum="t-bilanco" className="@container grid gap-3">
      <div
        className={classes(
          'grid gap-4',
          labels.previousLabel === undefined ? '@3xl:grid-cols-2' : '@6xl:grid-cols-2',
        )}
      >
        {sides.map((side) => (
          <ResmiTablo key={side.heading} {...side} {...labels} />
        ))}
      </div>
      <p className="text-muted text-xs">
        {sheet.balanced && `${sheet.denklikAciklamasi} `}Biçim: {sheet.basis} Parantez içindeki tutarlar
        indirim kalemleridir; "—" tutar olmadığını gösterir.
      </p>
    </div>
  );
}

export function TekduzenGelirTablosu({ table, ...labels }: Labels & { table: FormalTableDto }) {
  // The notice doesn't replace the table: an unavailable statement still shows its rows below the
  // reason.
  return (
    <div data-gorunum="tekduzen-gelir" className="grid max-w-5xl gap-3">
      {!table.available && table.reason && <Notice tone="warning">{table.reason}</Notice>}
      <ResmiTablo caption={table.title} rows={table.rows} {...labels} />
      <p className="text-muted text-xs">{table.basis}</p>
    </div>
  );
}

interface MsugtProps {
  table: FormalTableDto;
  currentLabel: string;
  prefs: StatementPrefs;
  titled?: boolean;
  /** In place of the table's own reason; null for no notice. */
  note?: string | null;
}

/** One of the supplementary tables; its empty rows say what is still wanted. */
export function MsugtTablo({ table, currentLabel, prefs, titled = false, note }: MsugtProps) {
  // Undefined and null differ here. Left out, the table's own reason shows, but only if the table
  // is unavailable; null silences it; a text shows even above an available table.
  const notice = note === undefined ? !table.available && table.reason : note;
  // `sifirGizle` is overridden after the spread, so the user's wish to hide zero rows doesn't
  // remove the rows that tell what is wanted.
  return (
    <section aria-label={table.title} className="grid max-w-4xl gap-3">
      {titled && <h2 className="font-semibold">{table.title}</h2>}
      {notice && <Notice>{notice}</Notice>}
      <ResmiTablo
        caption={table.title}
        rows={table.rows}
        currentLabel={currentLabel}
        prefs={{ ...prefs, sifirGizle: false }}
      />
      <p className="text-muted text-xs">{table.basis}</p>
    </section>
  );
}
