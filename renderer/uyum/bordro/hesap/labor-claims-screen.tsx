/*
 * Turns the labour-claims form into one server request and lays out the answer as cards. The page
 * component owns the form state; the values of `withSeverance` and `interestKind` decide which
 * further inputs are rendered. On submission the converted input goes to `bordro.iscilik`, and the
 * returned DTO is spread into the result component. That component shows the claims in each case,
 * but severance and interest only when the answer carries them.
 */
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { DateField, MoneyField, NumberField, PercentField } from '#kit/fields/typed-fields.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { INTEREST_KIND_LABELS } from '#shared/bordro/kinds.ts';
import type { LaborClaimsDto } from '#shared/bordro/tazminat/results.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatPercent } from '#shared/text/display.ts';
import { call } from '../../../app/api/call.ts';
import { CalculatorPage } from '../cerceve/calculator-page.tsx';
import { bind, bindCheck } from '../cerceve/fields.tsx';
import { ResultCard } from '../cerceve/result-card.tsx';
import { useCalculator } from '../cerceve/use-calculator.ts';
import { CLAIMS_FORM } from '../formlar/leaving.ts';
import { PAYROLL_TOOLS } from '../tools.ts';
import { EmploymentFields, SeveranceCards } from './severance-parts.tsx';

/**
 * Built once at module level from the same label map that titles the interest card, so the choice
 * in the form and the heading of the result use the same wording.
 */
const INTEREST_KINDS = labelOptions(INTEREST_KIND_LABELS);

const span = (from: string, to: string) => `${formatDateTR(from)} – ${formatDateTR(to)}`;

/**
 * `claimsTotal` closes the list of claims, while `grandTotal` is the headline above it, so the two
 * can differ once severance or interest is added. In the interest card the principal comes first,
 * then one row per period with its own dates, days and rate, then the total. A period's own kind
 * is named only under `kanuni`, and only if the period has one: such a hint reads as the kind's
 * label, then "30 gün, yıllık …", whereas under another kind it starts at "30 gün".
 */
function ClaimsResult({ claims, claimsTotal, severance, interest, grandTotal }: LaborClaimsDto) {
  return (
    <>
      <ResultCard
        title="Alacaklar"
        headline={{ label: 'Genel toplam (brüt)', figure: grandTotal }}
        rows={[
          ...claims.map(({ label, quantity, amount }) => ({ label, hint: quantity, figure: amount })),
          { label: 'Alacaklar toplamı', figure: claimsTotal, strong: true },
        ]}
      />
      {severance && <SeveranceCards result={severance} />}
      {interest && (
        <ResultCard
          title={INTEREST_KIND_LABELS[interest.kind]}
          description={span(interest.startDate, interest.endDate)}
          rows={[
            { label: 'Anapara', figure: interest.principal },
            ...interest.periods.map(({ kind, from, to, days, rate, amount }) => ({
              label: span(from, to),
              hint: `${interest.kind === 'kanuni' && kind ? `${INTEREST_KIND_LABELS[kind]}, ` : ''}${days} gün, yıllık ${formatPercent(rate, 2)}`,
              figure: amount,
            })),
            { label: 'Toplam faiz', figure: interest.total, strong: true },
          ]}
        />
      )}
    </>
  );
}

export function LaborClaimsPage() {
  // Only the converted `input` is sent on. The DTO that comes back is what `result` receives
  // below, so its shape must keep matching the props of `ClaimsResult`.
  const form = useCalculator(CLAIMS_FORM, ({ input }) => call('bordro.iscilik', input));
  // These two values drive the conditional inputs. `yok` hides both dates and the rate; `mevduat`
  // shows all three and requires the rate; `kanuni` shows the rate as optional, with a hint;
  // another kind shows the dates alone. Nothing in this component clears a field when it
  // disappears, so hiding an input is purely a matter of rendering.
  const { withSeverance, interestKind } = form.values;
  return (
    <CalculatorPage
      tool={PAYROLL_TOOLS.claims}
      explainer="Ödenmemiş fazla çalışma, tatil çalışması ve izin ücretlerinin brüt tutarını, istenirse tazminat ve faiziyle hesaplar. Bütün süreler tek bir ücretle değerlenir; ücret değiştiyse her dönemi ayrı hesaplayın."
      calculator={form}
      result={(answer) => <ClaimsResult {...answer} />}
    >
      <DateField label="Hesap tarihi" required {...bind(form, 'asOf')} />
      <MoneyField label="Aylık çıplak brüt" required {...bind(form, 'gross')} />
      <TextField
        numeric
        label="Haftalık saat"
        hint="Sözleşmedeki; boşsa yasal süre."
        {...bind(form, 'contractHours')}
      />
      <TextField
        numeric
        label="Fazla çalışma (saat)"
        hint="Yasal haftalık sürenin üstü."
        {...bind(form, 'overtime')}
      />
      <TextField
        numeric
        label="Fazla süre (saat)"
        hint="Sözleşme ile yasal süre arası."
        {...bind(form, 'extraHours')}
      />
      <TextField numeric label="Gece aşımı (saat)" {...bind(form, 'night')} />
      <NumberField label="Hafta tatili günü" {...bind(form, 'rest')} />
      <NumberField label="UBGT günü" hint="Ulusal bayram ve genel tatil." {...bind(form, 'holiday')} />
      <NumberField label="İzin günü" hint="Kullanılmayan yıllık izin." {...bind(form, 'leave')} />
      <CheckField
        label="Kıdem ve ihbar tazminatı eklensin"
        className="col-span-full"
        {...bindCheck(form, 'withSeverance')}
      />
      {withSeverance && <EmploymentFields form={form} />}
      <SelectField
        label="Faiz"
        options={INTEREST_KINDS}
        className="col-span-2"
        {...bind(form, 'interestKind')}
      />
      {interestKind !== 'yok' && (
        <>
          <DateField label="Faiz başlangıcı" required {...bind(form, 'interestStart')} />
          <DateField label="Faiz bitişi" required {...bind(form, 'interestEnd')} />
        </>
      )}
      {(interestKind === 'mevduat' || interestKind === 'kanuni') && (
        <PercentField
          label="Yıllık mevduat faizi"
          required={interestKind === 'mevduat'}
          hint={interestKind === 'kanuni' ? 'Kıdem tazminatı ve çalışma ücretleri için.' : undefined}
          {...bind(form, 'interestRate')}
        />
      )}
    </CalculatorPage>
  );
}
