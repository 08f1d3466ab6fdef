/*
 * Shows a single XML invoice in a side sheet: its findings, a list of facts and its lines. The
 * invoice passed in supplies the header data at once, while the tax breakdown, withholdings and
 * lines come from a detail query by id. Until that query answers, the facts appear without the
 * breakdown and the table shows as loading. Facts without a value are left out.
 */
import { NoteList } from '#kit/form/note-list.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { UblSatir } from '#shared/beyanname/efatura/invoice.ts';
import type { Efatura } from '#shared/contracts/beyanname/efatura-xml.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatNumber } from '#shared/text/display.ts';
import { capitalized } from '#shared/text/folding.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { findingText, rateText, typeText } from './texts.ts';

const RATE_DECIMALS = 4;

/**
 * Drops null and empty parts, so no separator is left dangling: a seller without a tax number
 * shows the name alone.
 */
const joined = (...parts: (string | null)[]) => parts.filter(Boolean).join(' · ');

/**
 * Builds label and value pairs in display order. It accepts an undefined detail, so it can be
 * called before the query has answered or after it has failed.
 */
function factsOf(
  invoice: Efatura,
  detail: OperationOutput<'efaturaXml.detay'> | undefined,
): [string, string][] {
  // Amounts are in the currency of the invoice; the lira equivalent below is formatted without
  // that currency argument.
  const money = (minor: number | null) => formatMoneyMinor(minor, invoice.paraBirimi);
  // The empty defaults make both breakdowns contribute no rows while the detail is absent.
  const { kdvKirilimi = [], tevkifat = [] } = detail ?? {};
  // Computed for every invoice but used only when the currency is not TRY and a rate exists, so a
  // missing rate never reaches the screen.
  const converted = `${formatMoneyMinor(invoice.odenecekTlMinor)} (kur ${formatNumber(invoice.kur, RATE_DECIMALS)})`;
  // Null stands for a fact that does not apply. A foreign invoice without a rate gets null for "TL
  // karşılığı", and the final step removes that row.
  const facts: [string, string | null][] = [
    ['Satıcı', joined(invoice.saticiUnvan, invoice.saticiVkn)],
    ['Alıcı', joined(invoice.aliciUnvan, invoice.aliciVkn)],
    ['Matrah', money(invoice.matrahMinor)],
    ...kdvKirilimi.map(({ oran, istisnaKodu, matrahMinor, kdvMinor }): [string, string] => [
      joined('KDV', rateText(oran), istisnaKodu && `istisna ${istisnaKodu}`),
      `${money(kdvMinor)} (matrah ${money(matrahMinor)})`,
    ]),
    ...tevkifat.map(({ kod, oran, tutarMinor }): [string, string] => [
      joined('Tevkifat', kod, rateText(oran)),
      money(tutarMinor),
    ]),
    ['Ödenecek', money(invoice.odenecekMinor)],
    ['TL karşılığı', invoice.paraBirimi !== 'TRY' && invoice.kur ? converted : null],
    ['ETTN', invoice.ettn],
    ['Dosya', invoice.kaynakDosya],
    ['Not', invoice.note],
  ];
  // flatMap filters and narrows in one pass: returning an empty array removes the pair, and the
  // remaining values are known to be strings.
  return facts.flatMap(([label, value]) => (value ? [[label, value]] : []));
}

/**
 * The sheet is open for as long as it is mounted, so onClose must make the parent stop rendering
 * it.
 */
export function InvoiceSheet({ invoice, onClose }: { invoice: Efatura; onClose(): void }) {
  const { id, faturaNo, tarih, bulgular, paraBirimi } = invoice;
  // A failure shows a notice with a retry, while the facts from the invoice itself stay visible.
  const detail = useApiQuery('efaturaXml.detay', { id });
  // The currency is needed for the money columns, so they are built inside the component. The
  // added place is the index of a line in the answer and serves as its row id.
  const column = columnsOf<UblSatir & { place: number }>(() => paraBirimi);
  // The quantity is text and gets a decimal comma by replacing its first dot: "1.5" becomes "1,5".
  // A null quantity stays empty.
  const columns = [
    column.text('Mal / hizmet', ({ ad }) => ad, { wrap: true }),
    column.text('Miktar', ({ miktar }) => miktar?.replace('.', ','), { align: 'right' }),
    column.money('Tutar', ({ matrahMinor }) => matrahMinor),
    column.money('KDV', ({ kdvMinor }) => kdvMinor),
  ];
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      width={640}
      title={faturaNo}
      description={joined(formatDate(tarih), typeText(invoice))}
    >
      <div className="grid min-w-0 grid-cols-1 gap-3">
        <NoteList
          tone="warning"
          notes={bulgular.map((finding) => capitalized(findingText(finding, paraBirimi)))}
        />
        <QueryErrorNotice
          error={detail.error}
          what="Faturanın satırları"
          onRetry={() => void detail.refetch()}
        />
        <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-sm">
          {factsOf(invoice, detail.data).map(([label, value]) => (
            <div key={`${label} ${value}`} className="contents">
              <dt className="text-muted">{label}</dt>
              <dd className="wrap-anywhere tabular-nums">{value}</dd>
            </div>
          ))}
        </dl>
        <DataTable
          caption="Fatura satırları"
          exportable={false}
          loading={detail.isPending}
          data={detail.data?.satirlar.map((line, place) => ({ ...line, place }))}
          columns={columns}
          getRowId={({ place }) => String(place)}
        />
      </div>
    </SideSheet>
  );
}
