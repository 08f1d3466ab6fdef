/*
 * Calculates severance and notice pay for one departing employee through a single server call. The
 * shared employment inputs, the age and the cumulative base feed the form; its converted input
 * goes to `bordro.kidemIhbar`. The answer is used twice: its totals fill the first card, and the
 * whole object is handed to the shared cards for the breakdown.
 */
import { MoneyField, NumberField } from '#kit/fields/typed-fields.tsx';
import { call } from '../../../app/api/call.ts';
import { CalculatorPage } from '../cerceve/calculator-page.tsx';
import { bind } from '../cerceve/fields.tsx';
import { ResultCard } from '../cerceve/result-card.tsx';
import { useCalculator } from '../cerceve/use-calculator.ts';
import { SEVERANCE_FORM } from '../formlar/leaving.ts';
import { PAYROLL_TOOLS } from '../tools.ts';
import { EmploymentFields, SeveranceCards } from './severance-parts.tsx';

export function SeverancePage() {
  // The answer must itself satisfy `SeveranceDto`, as it is passed on unchanged. It also carries
  // `totals` and `annualLeaveDays`; the latter is compared with null, so an entitlement of 0 days
  // is still shown.
  const form = useCalculator(SEVERANCE_FORM, ({ input }) => call('bordro.kidemIhbar', input));
  return (
    <CalculatorPage
      tool={PAYROLL_TOOLS.severance}
      explainer="İşten ayrılan çalışanın kıdem ve ihbar tazminatını, çıkış tarihindeki kıdem tavanıyla ve vergileriyle hesaplar. Fesih nedeninin tazminata hak kazandırıp kazandırmadığını değerlendirmez."
      calculator={form}
      result={(answer) => (
        <>
          <ResultCard
            title="Toplam tazminat"
            description={answer.annualLeaveDays !== null && `Yıllık izin hakkı ${answer.annualLeaveDays} gün`}
            headline={{ label: 'Toplam (net)', figure: answer.totals.net }}
            rows={[{ label: 'Toplam (brüt)', figure: answer.totals.gross }]}
          />
          <SeveranceCards result={answer} />
        </>
      )}
    >
      <EmploymentFields form={form} />
      <NumberField label="Yaş" hint="Yıllık izin hakkı için." {...bind(form, 'age')} />
      <MoneyField
        label="Kümülatif matrah"
        hint="Boşsa ihbarın vergisi tahminidir."
        {...bind(form, 'cumulative')}
      />
    </CalculatorPage>
  );
}
