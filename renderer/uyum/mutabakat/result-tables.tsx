import { useMemo, useState } from 'react';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import {
  type EslesmeDurumu,
  MUTABAKAT_ESLESME_DURUM_ADLARI,
  MUTABAKAT_ESLESME_DURUMLARI,
} from '#shared/beyanname/mutabakat/matching/statuses.ts';
import type { MutabakatSatiri, MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { MUTABAKAT_MEKTUP_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { countColumn, dateColumn, moneyColumn } from './columns.tsx';

interface Props {
  companyId: string;
  result: MutabakatSonucu;
}

const TONES: Readonly<Record<EslesmeDurumu, Tone>> = {
  tam: 'success',
  kismi: 'warning',
  yalniz_fatura: 'danger',
  yalniz_muavin: 'warning',
};
const STATUS_OPTIONS = MUTABAKAT_ESLESME_DURUMLARI.map((value) => ({
  value,
  label: MUTABAKAT_ESLESME_DURUM_ADLARI[value],
}));

const DOCUMENT_COLUMNS: readonly DataColumn<MutabakatSatiri>[] = [
  {
    id: 'durum',
    header: 'Durum',
    accessorFn: ({ durum }) => MUTABAKAT_ESLESME_DURUM_ADLARI[durum],
    cell: ({ durum, aciklama }) => (
      <StatusBadge tone={TONES[durum]} label={MUTABAKAT_ESLESME_DURUM_ADLARI[durum]} description={aciklama} />
    ),
  },
  { id: 'belge', header: 'Belge no', accessorFn: ({ belgeNo }) => belgeNo },
  { id: 'taraf', header: 'Karşı taraf', accessorFn: ({ karsiTaraf }) => karsiTaraf },
  dateColumn(({ tarih, muavinTarih }) => tarih ?? muavinTarih),
  moneyColumn('fatura', 'Liste', ({ faturaMinor }) => faturaMinor),
  moneyColumn('muavin', 'Muavin', ({ muavinMinor }) => muavinMinor),
  moneyColumn('fark', 'Fark', ({ farkMinor }) => farkMinor),
];

export function DocumentsTable({ companyId, result: { satirlar, gizlenenSatir, dosya } }: Props) {
  const [status, setStatus] = useState('');
  const rows = useMemo(() => satirlar.filter(({ durum }) => !status || durum === status), [satirlar, status]);
  return (
    <DataTable
      caption="Mutabakat belgeleri"
      storageKey="uyum.mutabakat-belgeleri"
      exportScope={dosya.fileName}
      exportCompanyIds={[companyId]}
      data={rows}
      columns={DOCUMENT_COLUMNS}
      getRowId={({ faturaRowNo, muavinEntryIds }) => `${faturaRowNo} ${muavinEntryIds[0]}`}
      toolbar={
        <>
          <div className="w-44">
            <OptionSelect
              id="mutabakat-durumu"
              label="Durum"
              size="sm"
              emptyLabel="Bütün belgeler"
              value={status}
              options={STATUS_OPTIONS}
              onChange={setStatus}
            />
          </div>
          {gizlenenSatir > 0 && (
            <span className="text-muted text-xs">
              {formatInteger(gizlenenSatir)} belge listelenmedi; toplamlar hepsini kapsar.
            </span>
          )}
        </>
      }
      emptyState={<EmptyState compact title="Bu durumda belge yok" />}
    />
  );
}

type Counterparty = MutabakatSonucu['karsiTaraflar'][number];

const PARTY_COLUMNS: readonly DataColumn<Counterparty>[] = [
  { id: 'taraf', header: 'Karşı taraf', accessorFn: ({ karsiTaraf, karsiKey }) => karsiTaraf ?? karsiKey },
  countColumn('belge', 'Belge', ({ belgeSayisi }) => belgeSayisi),
  countColumn('farkli', 'Farklı', ({ farkliSayisi }) => farkliSayisi),
  moneyColumn('fatura', 'Liste', ({ faturaMinor }) => faturaMinor),
  moneyColumn('muavin', 'Muavin', ({ muavinMinor }) => muavinMinor),
  moneyColumn('fark', 'Fark', ({ farkMinor }) => farkMinor),
];

export function CounterpartiesTable({ companyId, result, savedId }: Props & { savedId: string | null }) {
  const { ac, pencere } = useRaporPenceresi();
  const { reasonFor } = usePermission();
  const writeLetter = ({ karsiKey }: Counterparty) =>
    ac({
      baslik: 'Fatura mutabakat mektubu',
      yorumSecenegi: false,
      kaynak: {
        tur: 'rapor',
        code: MUTABAKAT_MEKTUP_REPORT_CODE,
        params: { sirket: companyId, kayit: savedId, karsiTaraf: karsiKey },
      },
    });
  return (
    <>
      <DataTable
        caption="Karşı taraflar"
        storageKey="uyum.mutabakat-taraflari"
        exportScope={result.dosya.fileName}
        exportCompanyIds={[companyId]}
        data={result.karsiTaraflar}
        columns={PARTY_COLUMNS}
        getRowId={({ karsiKey }) => karsiKey}
        rowActions={() => [
          {
            label: 'Mektup al',
            disabledReason: savedId ? reasonFor('export', 'uyum') : 'Önce mutabakatı kaydedin.',
            onSelect: writeLetter,
          },
        ]}
      />
      {pencere}
    </>
  );
}

const MONTH_COLUMNS: readonly DataColumn<MutabakatSonucu['beyan']['aylar'][number]>[] = [
  {
    id: 'ay',
    header: 'Ay',
    accessorFn: ({ ay }) => ay,
    cell: ({ ay }) => formatMonth(ay),
    meta: { exportType: 'ay' },
  },
  moneyColumn('fatura', 'Fatura matrahı', ({ faturaMatrahMinor }) => faturaMatrahMinor),
  moneyColumn('beyan', 'Beyan matrahı', ({ matrahMinor }) => matrahMinor),
  moneyColumn('fark', 'Fark', ({ farkMinor }) => farkMinor),
  {
    id: 'kaynak',
    header: 'Kaynak',
    accessorFn: ({ kaynak }) => kaynak?.label ?? 'Kayıt yok',
    meta: { wrap: true, givesWay: false },
  },
];

export const DeclarationTest = ({ companyId, result: { beyan, dosya } }: Props) => (
  <div className="grid min-w-0 grid-cols-1 gap-3">
    <div className="grid grid-cols-3 gap-3">
      <KpiCard title="Fatura matrahı" value={beyan.faturaMatrah} />
      <KpiCard title="Beyan matrahı" value={beyan.beyanMatrah} />
      <KpiCard title="Matrah farkı" value={beyan.fark} />
    </div>
    <DataTable
      caption="Aylara göre matrah"
      exportScope={dosya.fileName}
      exportCompanyIds={[companyId]}
      data={beyan.aylar}
      columns={MONTH_COLUMNS}
      getRowId={({ ay }) => ay}
    />
  </div>
);
