/*
 * Holds the inputs and result cards for severance and notice pay that the severance page and the
 * labour-claims page both use. The inputs bind to whichever form the caller passes in, and the
 * cards take a finished `SeveranceDto`; nothing is calculated or kept here.
 */
import { DateField, MoneyField, NumberField } from '#kit/fields/typed-fields.tsx';
import type { SeveranceDto } from '#shared/bordro/tazminat/results.ts';
import { serviceText } from '#shared/bordro/tazminat/service-length.ts';
import { bind, type FormState } from '../cerceve/fields.tsx';
import { ResultCard } from '../cerceve/result-card.tsx';
import type { EmploymentForm } from '../formlar/leaving.ts';

/**
 * The form type asks only for the `EmploymentForm` fields, which is why two different page forms
 * fit. A fragment is returned rather than a wrapper, so the inputs become direct children of the
 * caller's own field layout. The contract weeks are the one optional entry.
 */
export function EmploymentFields({ form }: { form: FormState<EmploymentForm> }) {
  return (
    <>
      <DateField label="İşe giriş" required {...bind(form, 'hireDate')} />
      <DateField label="İşten çıkış" required {...bind(form, 'exitDate')} />
      <MoneyField
        label="Giydirilmiş aylık brüt"
        required
        hint="Sürekli yan ödemeler dahil."
        {...bind(form, 'dressedGross')}
      />
      <NumberField
        label="İhbar süresi (hafta)"
        hint="Sözleşmede daha uzunsa yazın."
        {...bind(form, 'contractWeeks')}
      />
    </>
  );
}

/**
 * Both cards run from gross through deductions to net, with `negative` marking the deductions.
 * Notice pay has an income tax row and severance pay has none. The notice length is tested against
 * null, not for truthiness, so 0 weeks would still be described as "İhbar süresi 0 hafta", while
 * null leaves the description out.
 */
export function SeveranceCards({ result: { service, severance, notice } }: { result: SeveranceDto }) {
  return (
    <>
      <ResultCard
        title="Kıdem tazminatı"
        description={`Hizmet süresi ${serviceText(service)}`}
        rows={[
          { label: 'Hesaba esas 30 günlük ücret', figure: severance.baseUsed },
          { label: 'Kıdem tavanı', figure: severance.ceiling },
          { label: 'Brüt kıdem tazminatı', figure: severance.gross },
          { label: 'Damga vergisi', figure: severance.stamp, negative: true },
          { label: 'Net kıdem tazminatı', figure: severance.net, strong: true },
        ]}
      />
      <ResultCard
        title="İhbar tazminatı"
        description={notice.weeks !== null && `İhbar süresi ${notice.weeks} hafta`}
        rows={[
          { label: 'Brüt ihbar tazminatı', figure: notice.gross },
          { label: 'Gelir vergisi', figure: notice.incomeTax, negative: true },
          { label: 'Damga vergisi', figure: notice.stamp, negative: true },
          { label: 'Net ihbar tazminatı', figure: notice.net, strong: true },
        ]}
      />
    </>
  );
}
