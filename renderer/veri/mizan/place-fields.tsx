/*
 * Shows the period and the unit of the amounts as two lists, and passes each choice to
 * setSelection as a changed copy of the whole selection. A period added through AddPeriod takes
 * the same path as one picked from the list. Once the chosen period is found, PeriodNotices gets
 * it together with what the file says of its own dates.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { AMOUNT_SCALES } from '#shared/analiz/trial-balance.ts';
import { AddPeriod } from '../../yonetim/periods/add-period.tsx';
import { PeriodNotices } from './period-notices.tsx';
import { booksOfFile, SCALE_LABELS } from './selection.ts';
import type { TrialBalanceUpload } from './use-trial-balance-upload.ts';

const SCALES = AMOUNT_SCALES.map((value) => ({ value, label: SCALE_LABELS[value] }));

const NO_PERIODS = 'Bu şirkette dönem yok; önce mizanın dönemini ekleyin.';
const OWN_PERIOD_MISSING = 'Dosyanın dönemi bu şirkette yok; ekleyin ya da doğrusunu seçin.';

/** The period to which a trial balance belongs, and the unit of its amounts. */
export function PlaceFields({
  upload: { periods, selection, setSelection, session },
}: {
  upload: Pick<TrialBalanceUpload, 'periods' | 'selection' | 'setSelection' | 'session'>;
}) {
  // Goes to select in the upload hook, which reads a file of several sheets again when the period
  // changes.
  const choosePeriod = (periodId: string) => void setSelection({ ...selection, periodId });
  // Undefined while no period is chosen or the chosen one isn't in the list; the hint and the
  // notices both hang on this.
  const period = periods.find(({ id }) => id === selection.periodId);
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <div className="grid content-start gap-1">
        <SelectField
          label="Dönem"
          required
          value={selection.periodId ?? ''}
          options={periods.map(({ id, label }) => ({ value: id, label }))}
          hint={period ? undefined : periods.length ? OWN_PERIOD_MISSING : NO_PERIODS}
          onChange={choosePeriod}
        />
        <AddPeriod days={session?.titleDates} booksYear={session?.suggestedYear} onAdded={choosePeriod} />
      </div>
      <SelectField
        label="Tutarların birimi"
        value={selection.scale}
        options={SCALES}
        hint="Kaynakta “bin TL” yazıyorsa onu seçin; tutarlar buna göre büyütülür."
        onChange={(value) => {
          // The field gives a plain string; looking it up narrows it to AmountScale, and a value
          // outside the known scales changes nothing.
          const scale = AMOUNT_SCALES.find((known) => known === value);
          if (scale) void setSelection({ ...selection, scale });
        }}
      />
      <div className="col-span-full grid gap-2 empty:hidden">
        {period && (
          <PeriodNotices
            period={period}
            periods={periods}
            file={session && booksOfFile(session, selection.spreadColumn)}
            fileName={session?.detectedKind === 'MIZAN' ? session.fileName : null}
          />
        )}
      </div>
    </div>
  );
}
