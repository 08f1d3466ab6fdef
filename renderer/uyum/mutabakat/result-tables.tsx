/*
 * Draws the three tables of a reconciliation result: its documents, its counterparties and the
 * month-by-month test against the VAT declaration. The components get the same result and pick
 * their part of it; they fetch and change nothing in it. Column sets are built once at module
 * level, so they keep their identity between renders. Two pieces of behaviour go beyond display:
 * the document table filters its rows by status in local state, and the counterparty table can
 * request a letter, which needs the id of a saved reconciliation.
 */
import { useMemo, useState } from 'react';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import {
  type EslesmeDurumu,
  MUTABAKAT_ESLESME_DURUM_ADLARI,
  MUTABAKAT_ESLESME_DURUMLARI,
} from '#shared/beyanname/mutabakat/matching/statuses.ts';
import type { MutabakatSatiri, MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { MUTABAKAT_MEKTUP_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatInteger } from '#shared/text/display.ts';

interface Props {
  companyId: string;
  result: MutabakatSonucu;
}

/**
 * The Record type demands a tone for each match status, so adding a status to EslesmeDurumu fails
 * type checking here until a tone is chosen.
 */
const TONES: Readonly<Record<EslesmeDurumu, Tone>> = {
  tam: 'success',
  kismi: 'warning',
  yalniz_fatura: 'danger',
  yalniz_muavin: 'warning',
};
/**
 * Follows the order of the shared status list, and takes its labels from the same map as the
 * status column, so filter and cells read alike.
 */
const STATUS_OPTIONS = MUTABAKAT_ESLESME_DURUMLARI.map((value) => ({
  value,
  label: MUTABAKAT_ESLESME_DURUM_ADLARI[value],
}));

const row = columnsOf<MutabakatSatiri>();
/**
 * The date falls back to muavinTarih when tarih is null, so a document known only from the ledger
 * side can still show a date. The fallback uses ??, which replaces null and undefined only.
 */
const DOCUMENT_COLUMNS = [
  row.status(MUTABAKAT_ESLESME_DURUM_ADLARI, ({ durum }) => durum, 'Durum', TONES),
  row.text('Belge no', ({ belgeNo }) => belgeNo),
  row.text('Karşı taraf', ({ karsiTaraf }) => karsiTaraf),
  row.date('Tarih', ({ tarih, muavinTarih }) => tarih ?? muavinTarih, { givesWay: true }),
  row.money('Liste', ({ faturaMinor }) => faturaMinor),
  row.money('Muavin', ({ muavinMinor }) => muavinMinor),
  row.money('Fark', ({ farkMinor }) => farkMinor, { givesWay: true }),
  row.text('Açıklama', ({ aciklama }) => aciklama, { givesWay: true }),
];

/**
 * Row ids join faturaRowNo with the first ledger entry id, because a document may be missing on
 * one side. With row 12 and an empty muavinEntryIds the id is "12 undefined", which stays unique
 * as long as row 12 appears once. The note about unlisted documents depends on gizlenenSatir
 * alone, so it stays the same whatever status is chosen.
 */
export function DocumentsTable({ companyId, result: { satirlar, gizlenenSatir, dosya } }: Props) {
  // An empty string means no filter; OptionSelect shows it as "Bütün belgeler".
  const [status, setStatus] = useState('');
  // Only the rows present in satirlar are filtered, so documents counted in gizlenenSatir cannot
  // be found by choosing a status. The memo hands the table the same array until the result or the
  // status changes.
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

/**
 * Derived from the result contract, so the columns and the letter action follow any change to its
 * shape.
 */
type Counterparty = MutabakatSonucu['karsiTaraflar'][number];

const party = columnsOf<Counterparty>();
/**
 * A counterparty without a name is shown by its karsiKey, the same key that identifies its row and
 * its letter.
 */
const PARTY_COLUMNS = [
  party.text('Karşı taraf', ({ karsiTaraf, karsiKey }) => karsiTaraf ?? karsiKey),
  party.count('Belge', ({ belgeSayisi }) => belgeSayisi, { givesWay: true }),
  party.count('Farklı', ({ farkliSayisi }) => farkliSayisi),
  party.money('Liste', ({ faturaMinor }) => faturaMinor),
  party.money('Muavin', ({ muavinMinor }) => muavinMinor),
  party.money('Fark', ({ farkMinor }) => farkMinor),
];

/**
 * The letter action is blocked in two stages. Without a savedId the reason shown is to save first;
 * with one, the export permission for the module decides. The pencere element comes from the same
 * hook as ac and has to stay rendered next to the table.
 */
export function CounterpartiesTable({ companyId, result, savedId }: Props & { savedId: string | null }) {
  const { ac, pencere } = useRaporPenceresi();
  const { reasonFor } = usePermission();
  // The letter is requested by reference: company, saved record and counterparty key, not the
  // figures on screen. That is why savedId must not be null here, which the disabled reason of the
  // row action ensures.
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

const month = columnsOf<MutabakatSonucu['beyan']['aylar'][number]>();
/**
 * A month whose kaynak is absent reads "Kayıt yok", so a missing source is told apart from a named
 * one.
 */
const MONTH_COLUMNS = [
  month.text('Ay', ({ ay }) => ay),
  month.money('Fatura matrahı', ({ faturaMatrahMinor }) => faturaMatrahMinor),
  month.money('Beyan matrahı', ({ matrahMinor }) => matrahMinor),
  month.money('Fark', ({ farkMinor }) => farkMinor),
  month.text('Kaynak', ({ kaynak }) => kaynak?.label ?? 'Kayıt yok', { wrap: true, givesWay: false }),
];

/**
 * ResultView offers this part only when beyan.uygulanir is true; the component itself does not
 * check it. Rows are identified by ay, so a month may occur only once in beyan.aylar.
 */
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
