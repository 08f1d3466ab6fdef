/*
 * Calculates the year-end rediscount of a company's notes for a valuation date, a yearly rate and
 * a day basis. The entries are kept under keys, partly per accounting period, and are checked
 * during render. A problem with the date or the rate switches the query off and takes the place of
 * the result. A valid set of entries yields the totals, the comparison with the trial balance, the
 * notes included and the notes set aside.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { formatDate } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import { percentTextToFraction } from '#shared/text/percent.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { Loading } from '../common/access-gate.tsx';
import { NoteLines } from '../common/actions.tsx';
import { Controls } from '../muavin/ledger-choice.tsx';

/**
 * Derived from the operation's output, so the column definitions below follow a change of the
 * contract at compile time.
 */
type Result = OperationOutput<'senet.reeskontGirdisi'>;

const account = columnsOf<Result['karsilastirma'][number]>();
/**
 * Sets the amount found from the notes beside the trial balance figure for each rediscount
 * account. The difference comes ready from the result and is not worked out here.
 */
const COMPARISON = [
  account.text('Hesap', ({ reeskontHesabi, ad }) => `${reeskontHesabi} ${ad}`, { wrap: true }),
  account.figure('Senetlerden', ({ senetten }) => senetten),
  account.figure('Mizan', ({ mizan }) => mizan),
  account.figure('Fark', ({ fark }) => fark),
];

const line = columnsOf<Result['satirlar'][number]>();
const LINES = [
  line.text('Senet', ({ aciklama }) => aciklama),
  line.text('Hesap', ({ hesap }) => hesap),
  line.date('Vade', ({ vade }) => vade),
  line.money('Nominal değer', ({ nominalMinor }) => nominalMinor),
];

const DAY_BASES = labelOptions({ 360: '360 gün', 365: '365 gün' });

/**
 * Gives false for an empty list, which React renders as nothing, so no empty card appears. Each
 * item reads as note number, account in brackets, then the reason.
 */
const SetAsideNotes = ({ title, notes }: { title: string; notes: Result['eksik'] }) =>
  notes.length > 0 && (
    <Card title={title}>
      <BulletList
        emptyText=""
        items={notes.map(({ senetNo, hesap, neden }) => `${senetNo} (${hesap}): ${neden}`)}
      />
    </Card>
  );

/**
 * The calculation and the trial balance can each be absent. Without a calculation the cards are
 * left out, and without a trial balance its reason is shown among the notes. The tables are
 * rendered either way.
 */
function Rediscount({ result, companyId }: { result: Result; companyId: string }) {
  const { hesaplama, mizan } = result;
  // The keys serve as card titles and their order is the order on screen. An undefined total is
  // skipped, so a card shows up only for a figure that exists.
  const totals = {
    'Alacak senetleri reeskontu': hesaplama?.alacakReeskontu,
    'Borç senetleri reeskontu': hesaplama?.borcReeskontu,
    'Dönem kârına etkisi': hesaplama?.netEtki,
  };
  // Both tables share this export scope, so their exports carry the same valuation date and
  // company.
  const scope = { exportScope: formatDate(result.degerlemeTarihi), exportCompanyIds: [companyId] };
  return (
    <>
      {hesaplama && (
        <KpiGrid>
          {Object.entries(totals).map(
            ([title, total]) => total && <KpiCard key={title} title={title} value={total} />,
          )}
        </KpiGrid>
      )}
      <NoteLines
        notes={[
          hesaplama?.ozet ?? null,
          ...(hesaplama?.uyarilar ?? []),
          mizan ? `${mizan.periodLabel} döneminin mizanıyla karşılaştırıldı.` : result.mizanNedeni,
        ]}
      />
      <DataTable
        {...scope}
        data={result.karsilastirma}
        columns={COMPARISON}
        getRowId={({ reeskontHesabi }) => reeskontHesabi}
        caption="Reeskontun mizanla karşılaştırması"
      />
      <SetAsideNotes title="Girdisi hazırlanamayan senetler" notes={result.eksik} />
      <DataTable
        {...scope}
        data={result.satirlar}
        columns={LINES}
        getRowId={({ senetId }) => senetId}
        caption="Reeskonta giren senetler"
        emptyState={<EmptyState compact title="Bu tarihte reeskonta girecek senet yok" />}
      />
      <SetAsideNotes title="Reeskont dışında kalan senetler" notes={result.disinda} />
    </>
  );
}

export function RediscountSection({ companyId }: { companyId: string }) {
  const { period } = useAppContext();
  // Null means that the user has not chosen a date, which differs from a date equal to the
  // default. The period id is part of the key, so a date typed for one period does not carry over
  // to another.
  const [typedDate, setDate] = useKeptEntries<string | null>(`musteri.reeskont-tarihi.${period?.id}`, null);
  const [rate, setRate] = useKeptEntries(`musteri.reeskont-orani.${period?.id}`, '');
  // The day basis has no period in its key and is shared by all periods. It is kept as text for
  // the select; the query input turns "365" into 365 and anything else into 360.
  const [basis, setBasis] = useKeptEntries('musteri.reeskont-gun-esasi', '360');
  // The typed date wins, then the end of the selected period, then today. With no typed date, a
  // change of period therefore moves the valuation date too.
  const degerlemeTarihi = typedDate ?? period?.endDate ?? todayLocal();
  const errors: FieldErrorMap = {};
  // A blank rate is no error: elleOran stays null and the query asks for the "parametre" source.
  // Other text is converted, and a failure is noted in errors under "oran", so this line must run
  // before problem is read.
  const elleOran = rate.trim() ? convertField(errors, 'oran', () => percentTextToFraction(rate), null) : null;
  // The date is checked first, so a bad date hides a bad rate until it is corrected. The same
  // value disables the query and serves as the title of the empty state.
  const problem = isIsoDate(degerlemeTarihi) ? errors.oran : 'Değerleme tarihini seçin.';
  const { data, error, refetch, isLoading } = useApiQuery(
    'senet.reeskontGirdisi',
    {
      companyId,
      periodId: period?.id,
      degerlemeTarihi,
      faizKaynagi: elleOran ? 'elle' : 'parametre',
      elleOran,
      gunEsasi: basis === '365' ? 365 : 360,
    },
    { enabled: !problem },
  );

  return (
    <section aria-label="Dönem sonu reeskont" className="grid min-w-0 gap-4">
      <Controls>
        <DateField className="w-40" label="Değerleme tarihi" value={degerlemeTarihi} onChange={setDate} />
        <TextField
          numeric
          className="w-44"
          label="Yıllık oran (%)"
          placeholder="TCMB avans oranı"
          value={rate}
          onChange={setRate}
        />
        <SelectField
          className="w-32"
          label="Gün esası"
          options={DAY_BASES}
          value={basis}
          onChange={setBasis}
        />
      </Controls>
      <QueryErrorNotice error={error} what="Reeskont" onRetry={refetch} />
      {isLoading && <Loading />}
      {problem ? (
        <EmptyState compact title={problem} />
      ) : (
        data && <Rediscount result={data} companyId={companyId} />
      )}
    </section>
  );
}
