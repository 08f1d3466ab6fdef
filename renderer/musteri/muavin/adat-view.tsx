/*
 * Shows the day-weighted balances of partner accounts for one year, with the interest they would
 * have borne. The ledger choice, year, account group and optional rate are checked first, and only
 * a sound set of entries is sent to the report. Its answer feeds the figures on top, the table and
 * the notes below; a problem with the entries, or a reason given by the answer, takes the place of
 * the table. Year, group and rate are kept entries, stored under keys that tell what they belong
 * to.
 */
import type { ReactNode } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { NumberField } from '#kit/fields/typed-fields.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { ADAT_ACCOUNT_GROUPS } from '#shared/belge/muavin/groups.ts';
import { yilSchema } from '#shared/contracts/fields.ts';
import type { AdatRow } from '#shared/contracts/musteri/ledger-reports.ts';
import { D, HUNDRED } from '#shared/money/decimal.ts';
import { formatPercent } from '#shared/text/display.ts';
import { percentOrNone } from '#shared/text/percent.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { joinFacts, NoteLines } from '../common/actions.tsx';
import { Controls, useLedgerChoice } from './ledger-choice.tsx';

const SIDE_LABELS = { borc: 'Borç', alacak: 'Alacak', karisik: 'Borç ve alacak' };
const GROUP_OPTIONS = ADAT_ACCOUNT_GROUPS.map((value) => ({ value, label: value }));

export function AdatView({ companyId, firstStep }: { companyId: string; firstStep: ReactNode }) {
  const { period, choice, field } = useLedgerChoice(companyId);
  // The key holds the period's id, so a year typed for one period does not follow the user into
  // another. Null means that nothing was typed yet.
  const [typedYear, setYear] = useKeptEntries<string | null>(`musteri.adat-yili.${period?.id}`, null);
  const [accountPrefix, setGroup] = useKeptEntries('musteri.adat-grubu', '131');
  // The typed year comes first, then the period's, then the current one. With ?? an empty text
  // counts as typed and goes on to the check instead of jumping back to the period's year.
  const year = typedYear ?? String(period?.year ?? new Date().getFullYear());
  // Kept per year, so this line has to follow the one that settles the year: a rate typed for 2024
  // is not applied to 2025.
  const [rate, setRate] = useKeptEntries(`musteri.adat-orani.${year}`, '');
  const fraction = percentOrNone(rate);
  // The text is read as a fraction and turned back into percent with decimals: "47,5" becomes
  // 0.475 and then 47.5. Text that can't be read becomes NaN.
  const typedPercent = fraction ? D(fraction).times(HUNDRED).toNumber() : Number.NaN;
  // Null stands for a blank field, which is allowed: as the placeholder says, the rate then comes
  // from the legal parameter.
  const ratePercent = rate.trim() ? typedPercent : null;
  // The year is judged before the rate, and one message is shown at a time. NaN fails both
  // comparisons, so an unreadable rate ends in the same message as one outside 0 to 1000.
  const problem = !yilSchema.safeParse(Number(year)).success
    ? 'Yılı dört rakamla yazın.'
    : ratePercent === null || (ratePercent >= 0 && ratePercent <= 1000)
      ? null
      : 'Oranı 47,5 biçiminde, 0 ile 1.000 arasında yazın.';
  // Held back while there is a problem, so a half-typed year or an unreadable rate is not sent.
  const adat = useApiQuery(
    'musteri.adatReport',
    { ...choice, year: Number(year), accountPrefix, ratePercent },
    { enabled: !problem },
  );
  const { report, batch, reason, note } = adat.data ?? {};
  // Until a batch is known the amounts are labelled as lira.
  const currency = batch?.currency ?? 'TRY';
  const column = columnsOf<AdatRow>(() => currency);

  // A problem with the entries is shown before a reason from the answer, and without the firstStep
  // action: the user mends it in the fields above. Notes of single rows are gathered under the
  // table with the name in front, so a row "Çelik Yapı" with two notes adds two lines that start
  // with "Çelik Yapı: ".
  return (
    <div className="grid min-w-0 gap-4">
      <Controls>
        {field}
        <NumberField className="w-24" label="Yıl" value={year} onChange={setYear} />
        <SelectField
          className="w-28"
          label="Hesap grubu"
          options={GROUP_OPTIONS}
          value={accountPrefix}
          onChange={setGroup}
        />
        <TextField
          numeric
          className="w-44"
          label="Yıllık oran (%)"
          placeholder="Yasal parametreden"
          value={rate}
          onChange={setRate}
        />
      </Controls>
      {report && (
        <KpiGrid ofList>
          <KpiCard title="Toplam adat" value={report.totalAdat} currency={currency} subtitle="Bakiye × gün" />
          <KpiCard
            title="Emsal faiz"
            value={report.totalInterest}
            currency={currency}
            subtitle={report.rate && `${formatPercent(report.rate.fraction, 2)} · ${report.dayBasis} gün`}
          />
        </KpiGrid>
      )}
      {problem || reason ? (
        <EmptyState
          title="Adat hesaplanamadı"
          description={problem ?? reason}
          action={!problem && firstStep}
        />
      ) : (
        <DataTable
          {...tabloDurumu(adat)}
          data={report?.rows}
          getRowId={({ key }) => key}
          caption="Ortak cari adatı"
          storageKey="musteri.adat"
          exportScope={joinFacts(batch?.fileName, year, currency)}
          exportCompanyIds={[companyId]}
          columns={[
            column.text('Cari', ({ key, name }) => joinFacts(key, name), { wrap: true }),
            column.text('Bakiye yönü', ({ side }) => SIDE_LABELS[side]),
            column.figure('Bakiyeli gün', ({ balanceDays }) => balanceDays),
            column.figure('Ortalama bakiye', ({ averageBalance }) => averageBalance, { givesWay: true }),
            column.figure('En yüksek bakiye', ({ highestBalance }) => highestBalance, { givesWay: true }),
            column.figure('Yıl sonu bakiyesi', ({ yearEndBalance }) => yearEndBalance),
            column.figure('Adat', (row) => row.adat),
            column.figure('Emsal faiz', ({ imputedInterest }) => imputedInterest),
          ]}
          emptyState={<EmptyState compact title="Bu grupta yıl içinde bakiye veren cari yok" />}
        />
      )}
      {report && (
        <NoteLines
          notes={[
            note ?? null,
            report.rate && `Oran: ${report.rate.sourceLabel}`,
            ...report.notes,
            ...report.rows.flatMap(({ name, notes }) => notes.map((text) => `${name}: ${text}`)),
          ]}
        />
      )}
    </div>
  );
}
