import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { AMOUNT_SCALES } from '#shared/analysis/trial-balance.ts';
import { SCALE_LABELS } from './selection.ts';
import type { TrialBalanceUpload } from './use-trial-balance-upload.ts';

const SCALES = AMOUNT_SCALES.map((value) => ({ value, label: SCALE_LABELS[value] }));

/** The period to which a trial balance belongs, and the unit of its amounts. */
export function PlaceFields({
  upload: { periods, selection, setSelection },
}: {
  upload: Pick<TrialBalanceUpload, 'periods' | 'selection' | 'setSelection'>;
}) {
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <SelectField
        label="Dönem"
        required
        value={selection.periodId ?? ''}
        options={periods.map(({ id, label }) => ({ value: id, label }))}
        hint={
          periods.length ? undefined : 'Bu şirkette dönem yok. Veri > Şirketler ekranından dönem ekleyin.'
        }
        onChange={(periodId) => setSelection({ ...selection, periodId })}
      />
      <SelectField
        label="Tutarların birimi"
        value={selection.scale}
        options={SCALES}
        hint="Kaynakta “bin TL” yazıyorsa onu seçin; tutarlar buna göre büyütülür."
        onChange={(value) => {
          const scale = AMOUNT_SCALES.find((known) => known === value);
          if (scale) setSelection({ ...selection, scale });
        }}
      />
    </div>
  );
}
