/*
 * Works out one employee's month from gross to net or from net to gross, and compares the result
 * under the treasury discounts. `compute` makes one main call for the chosen direction, then
 * `compareDiscounts` repeats the gross-to-net call for each discount at the same time. Both
 * directions end in the same shape, a payroll with `solved` and `impact` added, so
 * `GrossNetResult` can draw them with one layout. The page binds the fields to the form and lets
 * the values from an opened record follow the month.
 */
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { MoneyField, NumberField } from '#kit/fields/typed-fields.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { TREASURY_KINDS, TREASURY_LABELS } from '#shared/bordro/kinds.ts';
import { PAYROLL_FIELD_LABELS, type PayrollDto, type PayrollField } from '#shared/bordro/ucret/results.ts';
import type { CalculationOf, InputOfKind } from '#shared/contracts/bordro/inputs.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatPercent } from '#shared/text/display.ts';
import { call } from '../../../app/api/call.ts';
import { CalculatorPage } from '../cerceve/calculator-page.tsx';
import { bind, EmployeeFields, PeriodField } from '../cerceve/fields.tsx';
import { hasAmount, ResultCard, type ResultRow } from '../cerceve/result-card.tsx';
import { useCalculator } from '../cerceve/use-calculator.ts';
import { GROSS_NET_FORM, inMonth, leftOverNotes } from '../formlar/wages.ts';
import { PAYROLL_TOOLS } from '../tools.ts';

/**
 * The keys are the values of the form's `mode`, which `build` compares with 'brut'; anything else
 * is taken as net to gross.
 */
const MODES = labelOptions({ brut: 'Brütten nete', net: 'Netten brüte' });

/** The same month under each discount. A retired employee has none to choose from. */
const compareDiscounts = (input: InputOfKind<'brut_net'>, { ok }: PayrollDto) =>
  Promise.all(
    (ok && !input.sgdp ? TREASURY_KINDS : []).map(async (treasuryDiscount) => ({
      label: TREASURY_LABELS[treasuryDiscount],
      payroll: await call('bordro.brutNet', { ...input, treasuryDiscount }),
    })),
  );

/**
 * The main call has to finish before the comparison starts, as that needs to know whether the
 * payroll succeeded and, from a net, which gross was found. A failed payroll or a retired employee
 * gives an empty `impact`.
 */
async function compute({ kind, input }: CalculationOf<'brut_net' | 'net_brut'>) {
  if (kind === 'brut_net') {
    const payroll = await call('bordro.brutNet', input);
    // `solved` is null here and not left out, so both branches return the same fields and the card
    // for the found gross can be hidden by a simple check.
    return { ...payroll, solved: null, impact: await compareDiscounts(input, payroll) };
  }
  // Journal and notes are taken out by name because they are merged into the payroll below; the
  // rest, such as the found gross and its difference from the target, stays together as `solved`.
  const { payroll, journal, notes, ...solved } = await call('bordro.netBrut', input);
  // Removes the target so that the rest can serve as a gross-to-net input, which takes
  // `grossMinor` in its place.
  const { targetNetMinor: _, ...month } = input;
  const found = solved.gross.value;
  // The comparison goes from the found gross and not from the target net: under every discount the
  // wage is the same and only the discount changes. If no gross was found there is nothing to
  // compare, and the table is left out.
  const impact =
    found === null ? [] : await compareDiscounts({ ...month, grossMinor: decimalToMinor(D(found)) }, payroll);
  // The order of the spread matters: the search's journal must replace the one in the payroll, and
  // its notes come before the payroll's own warnings in one list.
  return { ...payroll, journal, warnings: [...notes, ...payroll.warnings], solved, impact };
}

function GrossNetResult({ solved, impact, ...payroll }: Awaited<ReturnType<typeof compute>>) {
  // `look` comes last, so a caller can add a hint or a style, or replace the label or the figure
  // taken from the field.
  const row = (field: PayrollField, look?: Partial<ResultRow>): ResultRow => ({
    label: PAYROLL_FIELD_LABELS[field],
    figure: payroll[field],
    ...look,
  });
  // Gives a list of one row or none, to be spread into `rows`; a field without an amount then
  // leaves no empty line in the card.
  const ifAny = (field: PayrollField, look?: Partial<ResultRow>) =>
    hasAmount(payroll[field]) ? [row(field, look)] : [];
  const negative = { negative: true };
  // The upper limit is looked at first, so only one hint is shown. When neither applies the value
  // is false, which the card's row turns into undefined by `|| undefined`.
  const bounded = payroll.ceilingApplied
    ? 'Üst sınır uygulandı'
    : payroll.floorApplied && 'Alt sınır uygulandı';
  // The card for the found gross comes first and only when the calculation began from a net. The
  // comparison table needs at least one entry in `impact`.
  return (
    <>
      {solved && (
        <ResultCard
          title="Netten brüte"
          headline={{ label: 'Bulunan brüt ücret', figure: solved.gross }}
          rows={[
            { label: 'Bu brütün neti', figure: solved.achievedNet },
            { label: 'Hedeften fark', figure: solved.difference },
          ]}
        />
      )}
      <ResultCard
        title={`Çalışanın bordrosu · ${formatMonth(payroll.period)}`}
        headline={row('net')}
        rows={[
          row('grossTotal', { strong: true }),
          row('sgkEmployee', negative),
          row('unemploymentEmployee', negative),
          row('payableTax', negative),
          row('payableStamp', negative),
          row('totalDeductions', { strong: true }),
          ...ifAny('exemptExtras'),
        ]}
      />
      <ResultCard
        title="İşverenin maliyeti"
        rows={[
          row('sgkEmployer'),
          row('unemploymentEmployer'),
          row('treasuryDiscount', negative),
          row('employerCost', { strong: true }),
        ]}
      />
      {impact.length > 0 && (
        <Card title="Hazine indiriminin etkisi" className="grid-cols-1">
          <PlainTable
            caption="Hazine indirimi karşılaştırması"
            headers={['Seçenek', 'İndirim', 'İşveren maliyeti']}
            className="[&_th+th]:text-right"
          >
            {impact.map(({ label, payroll: month }) => (
              <tr key={label} className="text-right">
                <th scope="row">{label}</th>
                <td>
                  <MoneyCell figure={month.treasuryDiscount} />
                </td>
                <td>
                  <MoneyCell figure={month.employerCost} />
                </td>
              </tr>
            ))}
          </PlainTable>
        </Card>
      )}
      <ResultCard
        title="Matrahlar ve istisnalar"
        rows={[
          row('pek', { hint: bounded || undefined }),
          ...ifAny('disabilityDeduction', negative),
          row('taxBase'),
          row('cumulativeAfter', { hint: `Vergi dilimi ${formatPercent(payroll.marginalRate.value, 0)}` }),
          row('computedTax'),
          row('minimumWageExemption', negative),
          row('stampDuty'),
          row('stampExemption', negative),
        ]}
      />
    </>
  );
}

/**
 * The amount's label changes with `mode`, but its field stays the same, so switching the direction
 * keeps the typed number and reads it as the other amount.
 */
export function GrossNetPage() {
  const form = useCalculator(GROSS_NET_FORM, compute);
  // In the month's handler `period` must come after the spread of `inMonth`, which returns the
  // form with its old period; the other way round, the chosen month would be overwritten. The note
  // on leftover extra payments gets the form as a list of one row without a name.
  return (
    <CalculatorPage
      tool={PAYROLL_TOOLS.grossNet}
      explainer="Bir çalışanın bir aylık brüt ücretinden eline geçecek neti ve işverene maliyetini, ya da anlaşılan net için gereken brütü bulur. Gelir vergisi yıl içinde biriken matraha göre arttığından, Ocak’tan sonraki aylarda önceki ayların kümülatif matrahını da yazın."
      calculator={form}
      result={(answer) => <GrossNetResult {...answer} />}
    >
      <SelectField label="Hesap yönü" options={MODES} {...bind(form, 'mode')} />
      <MoneyField
        label={form.values.mode === 'brut' ? 'Brüt ücret' : 'Hedef net ücret'}
        required
        {...bind(form, 'amount')}
      />
      <PeriodField
        value={form.values.period}
        onChange={(period) => form.set({ ...inMonth(form.values, form.values.period, period), period })}
      />
      <MoneyField
        label="Kümülatif matrah"
        hint="Önceki ayların gelir vergisi matrahı."
        {...bind(form, 'cumulative')}
      />
      <NumberField
        label="Prim günü"
        hint="Tam ayda boş bırakın; gün daha azsa brüt, o günlerde hak edilendir."
        {...bind(form, 'days')}
      />
      <MoneyField label="Ek ödemeler" hint="Prim ve ikramiye gibi vergiye tabi." {...bind(form, 'extra')} />
      <MoneyField
        label="Devreden ek ödemeler"
        hint="Önceki iki ayda prim tavanını aşan ikramiye."
        {...bind(form, 'carried')}
      />
      <MoneyField
        label="İstisna ödemeler"
        hint="Yemeğin istisna kısmı; yol bedeli yalnız kart ya da biletle verilirse."
        {...bind(form, 'exempt')}
      />
      <EmployeeFields form={form} />
      <div className="col-span-full empty:hidden">
        <NoteList tone="warning" notes={leftOverNotes([form.values], form.values.period)} />
      </div>
    </CalculatorPage>
  );
}
