/*
 * Shows the goods on a file's exemption document with their approved, imported and remaining
 * quantities. The stored items and the evaluation arrive separately in the file's detail and are
 * joined by item id to make the table rows. Adding, editing, recording an event and changing
 * status all go through the shared actions and are disabled while the file is blocked. Notes on
 * the values are gathered from all items and listed under the table.
 */
import { eachText } from '#kit/messages/each-text.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { GumrukItem } from '#shared/contracts/tesvik/istisna/gumruk.ts';
import type { GumrukEvaluationDto } from '#shared/tesvik/istisna/gumruk/evaluation.ts';
import { GUMRUK_PERMIT_LABELS } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { BILGI_BEKLENIYOR, formatMoneyMinor } from '#shared/text/display.ts';
import { typedQuantity } from '../decimal-text.ts';
import { eventForm, itemForm } from './forms.ts';
import { type OpenGumrukFile, writing } from './open-file.ts';

interface Row extends GumrukItem {
  /**
   * Undefined when the evaluation has no entry for the item; each cell that reads it must cope
   * with that.
   */
  result: GumrukEvaluationDto['items'][number] | undefined;
}

const Below = ({ children }: { children: string }) => (
  <span className="block text-muted text-xs">{children}</span>
);

/**
 * Empty parts are dropped before joining, so an item without a unit shows its quantity with no
 * trailing space.
 */
const withUnit = (quantity: string, unit: string | null) =>
  [typedQuantity(quantity), unit].filter(Boolean).join(' ');

const of = columnsOf<Row>();
/**
 * A missing approved quantity or balance shows the awaiting-information text, because an unknown
 * amount must not pass for zero. The imported quantity does fall back to "0".
 */
const COLUMNS = [
  {
    id: 'Kalem',
    header: 'Kalem',
    accessorFn: ({ label }: Row) => label,
    cell: ({ label, purpose }: Row) => (
      <>
        {label}
        <Below>{purpose ?? 'Kullanım amacı yazılmadı'}</Below>
      </>
    ),
    meta: { maxWidth: '18rem', wrap: true },
  },
  of.text('GTİP', ({ gtip }) => gtip ?? 'Girilmedi'),
  of.text(
    'Onaylı miktar',
    ({ result, unit }) => (result?.effectiveQty ? withUnit(result.effectiveQty, unit) : BILGI_BEKLENIYOR),
    { align: 'right', givesWay: false },
  ),
  of.text('İthal edilen', ({ result }) => typedQuantity(result?.importedQty ?? '0'), {
    align: 'right',
    givesWay: false,
  }),
  {
    id: 'Bakiye',
    header: 'Bakiye',
    // Quantities are strings, so a balance of "0" still counts as present and is shown as a
    // quantity; only a null, undefined or empty one gives the placeholder.
    accessorFn: ({ result }: Row) =>
      result?.balanceQty ? typedQuantity(result.balanceQty) : BILGI_BEKLENIYOR,
    // The value is a number, so it is compared with null: a plain truth test would hide a
    // remaining value of 0. A null currency is passed to the formatter as undefined.
    cell: ({ result, currency }: Row) => (
      <>
        {result?.balanceQty ? typedQuantity(result.balanceQty) : BILGI_BEKLENIYOR}
        {result?.overImport && <span className="block text-danger text-xs">Bakiye aşıldı</span>}
        {result?.balanceValueMinor != null && (
          <Below>{formatMoneyMinor(result.balanceValueMinor, currency ?? undefined)}</Below>
        )}
      </>
    ),
    meta: { align: 'right' as const },
  },
  of.text('İzin / uygunluk', ({ permitState }) => GUMRUK_PERMIT_LABELS[permitState], { givesWay: true }),
];

/** The goods on the exemption document, each with its balance. */
export function ItemsSection({ open }: { open: OpenGumrukFile }) {
  const { companyId, detail, query, actions, blocked } = open;
  // Looking results up by id means the evaluation's items needn't come in the same order as the
  // stored ones.
  const results = new Map(detail.evaluation.items.map((result) => [result.id, result]));
  const record = (item: GumrukItem) => ({ ...item, companyId });
  // Flattened over all items; the list below the table is left out when no item has a note.
  const notes = detail.evaluation.items.flatMap(({ valueNotes }) => valueNotes);
  // The row actions pass through writing, which puts the file's blocking reason ahead of any
  // reason an action already has. The add button gets the same reason directly.
  return (
    <>
      <RecordSection<Row>
        module="tesvik"
        title="Eşya / makine listesi"
        storageKey="tesvik.gumruk-kalemler"
        query={query}
        data={detail.items.map((item) => ({ ...item, result: results.get(item.id) }))}
        columns={COLUMNS}
        recordOf={record}
        add={{
          label: 'Kalem ekle',
          disabledReason: blocked,
          run: () => actions.open(itemForm({ companyId, file: detail.file })),
        }}
        empty="Muafiyet belgesindeki eşya ve makineleri onaylı miktarlarıyla ekleyin."
        rowActions={(item) =>
          writing(
            open,
            actions.formAction<Row>('Düzenle', item, () => itemForm({ companyId, file: detail.file }, item)),
            actions.formAction<Row>('Olay kaydet', item, () =>
              eventForm({ companyId, file: detail.file }, detail.items, item.id),
            ),
            actions.statusAction<Row>(record(item), 'kalem', `Kalem "${item.label}"`),
          )
        }
      />
      {notes.length > 0 && (
        <ul className="grid gap-1 text-muted text-sm">
          {notes.map(eachText((note, key) => <li key={key}>{note}</li>))}
        </ul>
      )}
    </>
  );
}
