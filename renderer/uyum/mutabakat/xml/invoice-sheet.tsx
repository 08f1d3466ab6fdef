import { NoteList } from '#kit/form/note-list.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { UblSatir } from '#shared/beyanname/efatura/invoice.ts';
import type { Efatura } from '#shared/contracts/beyanname/efatura-xml.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatNumber } from '#shared/text/display.ts';
import { capitalized } from '#shared/text/folding.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { moneyColumn } from '../columns.tsx';
import { findingText, typeText } from './texts.ts';

const RATE_DECIMALS = 4;

const joined = (...parts: (string | null)[]) => parts.filter(Boolean).join(' · ');

function factsOf(
  invoice: Efatura,
  detail: OperationOutput<'efaturaXml.detay'> | undefined,
): [string, string][] {
  const money = (minor: number | null) => formatMoneyMinor(minor, invoice.paraBirimi);
  const { kdvKirilimi = [], tevkifat = [] } = detail ?? {};
  const converted = `${formatMoneyMinor(invoice.odenecekTlMinor)} (kur ${formatNumber(invoice.kur, RATE_DECIMALS)})`;
  const facts: [string, string | null][] = [
    ['Satıcı', joined(invoice.saticiUnvan, invoice.saticiVkn)],
    ['Alıcı', joined(invoice.aliciUnvan, invoice.aliciVkn)],
    ['Matrah', money(invoice.matrahMinor)],
    ...kdvKirilimi.map(({ oran, istisnaKodu, matrahMinor, kdvMinor }): [string, string] => [
      joined('KDV', oran && `%${oran}`, istisnaKodu && `istisna ${istisnaKodu}`),
      `${money(kdvMinor)} (matrah ${money(matrahMinor)})`,
    ]),
    ...tevkifat.map(({ kod, oran, tutarMinor }): [string, string] => [
      joined('Tevkifat', kod, oran && `%${oran}`),
      money(tutarMinor),
    ]),
    ['Ödenecek', money(invoice.odenecekMinor)],
    ['TL karşılığı', invoice.paraBirimi !== 'TRY' && invoice.kur ? converted : null],
    ['ETTN', invoice.ettn],
    ['Dosya', invoice.kaynakDosya],
    ['Not', invoice.note],
  ];
  return facts.flatMap(([label, value]) => (value ? [[label, value]] : []));
}

export function InvoiceSheet({ invoice, onClose }: { invoice: Efatura; onClose(): void }) {
  const { id, faturaNo, tarih, bulgular, paraBirimi } = invoice;
  const detail = useApiQuery('efaturaXml.detay', { id });
  const columns: DataColumn<UblSatir & { place: number }>[] = [
    { id: 'ad', header: 'Mal / hizmet', accessorFn: ({ ad }) => ad, meta: { wrap: true } },
    {
      id: 'miktar',
      header: 'Miktar',
      accessorFn: ({ miktar }) => miktar?.replace('.', ','),
      meta: { align: 'right' },
    },
    moneyColumn(
      'matrah',
      'Tutar',
      ({ matrahMinor }) => matrahMinor,
      () => paraBirimi,
    ),
    moneyColumn(
      'kdv',
      'KDV',
      ({ kdvMinor }) => kdvMinor,
      () => paraBirimi,
    ),
  ];
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      width={680}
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
