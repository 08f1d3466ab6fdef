import { PlusIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { AMOUNT_SCALES } from '#shared/analiz/trial-balance.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useOpened } from '../../yonetim/opened.ts';
import { PeriodForm } from '../../yonetim/periods/period-form.tsx';
import { PeriodNotices } from './period-notices.tsx';
import { SCALE_LABELS } from './selection.ts';
import type { TrialBalanceUpload } from './use-trial-balance-upload.ts';

const SCALES = AMOUNT_SCALES.map((value) => ({ value, label: SCALE_LABELS[value] }));

/** The period to which a trial balance belongs, and the unit of its amounts. */
export function PlaceFields({
  upload: { periods, selection, setSelection, session },
}: {
  upload: Pick<TrialBalanceUpload, 'periods' | 'selection' | 'setSelection' | 'session'>;
}) {
  const choosePeriod = (periodId: string) => setSelection({ ...selection, periodId });
  const period = periods.find(({ id }) => id === selection.periodId);
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <div className="grid content-start gap-1">
        <SelectField
          label="Dönem"
          required
          value={selection.periodId ?? ''}
          options={periods.map(({ id, label }) => ({ value: id, label }))}
          hint={periods.length ? undefined : 'Bu şirkette dönem yok; önce mizanın dönemini ekleyin.'}
          onChange={choosePeriod}
        />
        <AddPeriod days={session?.titleDates} onAdded={choosePeriod} />
      </div>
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
      <div className="col-span-full grid gap-2 empty:hidden">
        {period && <PeriodNotices period={period} titleDates={session?.titleDates} />}
      </div>
    </div>
  );
}

/** Whoever left the wizard to add the period would lose the file that was read, or the rows that were typed. */
function AddPeriod({
  days,
  onAdded,
}: {
  days: ComponentProps<typeof PeriodForm>['days'];
  onAdded(periodId: string): void;
}) {
  const { company } = useAppContext();
  const form = useOpened<Company>();
  if (!company) return null;
  return (
    <div>
      <ActionButton
        variant="outline"
        size="sm"
        permission="create"
        module="yonetim"
        onClick={() => form.show(company)}
      >
        <PlusIcon />
        Dönem ekle
      </ActionButton>
      {form.opened && (
        <PeriodForm
          key={form.opened.key}
          company={form.opened.item}
          days={days}
          open={form.opened.open}
          onOpenChange={form.hide}
          onSaved={({ id }) => onAdded(id)}
        />
      )}
    </div>
  );
}
