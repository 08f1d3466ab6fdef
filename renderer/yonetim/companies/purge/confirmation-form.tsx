/*
 * Draws the fields in which the user confirms a deletion. It keeps no state: the values and the
 * errors come from the caller, and each edit goes back as a complete new set of values. The number
 * of companies decides whether a name or a count has to be typed.
 */
import { CheckField, TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { COMPANY_DELETE_CONFIRM_TEXT } from '#shared/contracts/sirket/archiving.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { PurgeConfirmation, purgeConfirmErrors } from './confirmation.ts';

interface Props {
  companyNames: readonly string[];
  backupDir: string;
  values: PurgeConfirmation;
  /**
   * Messages by field, as purgeConfirmErrors gives them; this form only shows them and judges
   * nothing itself.
   */
  errors: ReturnType<typeof purgeConfirmErrors>;
  onChange(values: PurgeConfirmation): void;
}

/** Asks for so much that nobody deletes a company by accident. */
export function ConfirmationForm({ companyNames, backupDir, values, errors, onChange }: Props) {
  // Split in the same way as in purgeConfirmErrors, and the two must stay alike: otherwise an
  // error could belong to a field that isn't on the screen. One name asks for that name; three
  // names leave two in others and ask for the count.
  const [name = '', ...others] = companyNames;
  // Merges one changed field into the current values, so the other answers stay as they were.
  const set = (change: Partial<PurgeConfirmation>) => onChange({ ...values, ...change });
  // The message for the checkbox is drawn here by hand, as an alert below it, while the text
  // fields get theirs through their error prop.
  return (
    <div className="grid gap-4">
      <Notice tone="warning">
        {`Silmeden önce bütün verinin şifreli yedeği ${backupDir} klasörüne alınır. Silinen şirketi yalnız bu yedek geri getirir.`}
      </Notice>
      {others.length ? (
        <TextField
          label="Silinecek şirket sayısı"
          hint={`${formatInteger(companyNames.length)} şirket silinecek; sayıyı rakamla yazın.`}
          required
          numeric
          value={values.typedCount}
          error={errors.typedCount}
          onChange={(typedCount) => set({ typedCount })}
        />
      ) : (
        <TextField
          label="Şirket unvanı"
          hint={`Aynen yazın: ${name}`}
          required
          value={values.typedName}
          error={errors.typedName}
          onChange={(typedName) => set({ typedName })}
        />
      )}
      <TextAreaField
        label="Gerekçe"
        hint="Gerekçe denetim izine kaydedilir."
        required
        maxLength={500}
        value={values.reason}
        error={errors.reason}
        onChange={(reason) => set({ reason })}
      />
      <TextField
        label={`Onay metni (${COMPANY_DELETE_CONFIRM_TEXT})`}
        required
        value={values.phrase}
        error={errors.phrase}
        onChange={(phrase) => set({ phrase })}
      />
      <div className="grid gap-1">
        <CheckField
          label="Bu silmenin geri alınamayacağını biliyorum."
          checked={values.acknowledged}
          onChange={(acknowledged) => set({ acknowledged })}
        />
        {errors.acknowledged && (
          <p role="alert" className="text-danger text-sm">
            {errors.acknowledged}
          </p>
        )}
      </div>
    </div>
  );
}
