/*
 * Edits the defaults that apply to every user's reports: format, file name, folder, formula sheets
 * and signature block. Only the user's own changes are kept, and each render lays them over the
 * current settings to get the values shown and saved. The signature block is nested, so it is
 * merged separately at both steps. A sample PDF can be made from the same card, independently of
 * the form.
 */
import type { FormEvent } from 'react';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { useFieldIssues } from '#kit/messages/use-field-issues.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { AyarlarKart } from '#renderer/yonetim/settings/settings-card.tsx';
import { SwitchRow } from '#renderer/yonetim/settings/switch-row.tsx';
import {
  LONGEST_SIGNER,
  REPORT_SIGNATURE_ROLE_LABELS,
  REPORT_SIGNATURE_ROLES,
  type ReportSignature,
} from '#shared/rapor/appearance.ts';
import { reportFileName } from '#shared/rapor/file-name.ts';
import { REPORT_FORMAT_LABELS, REPORT_FORMATS } from '#shared/rapor/formats.ts';
import {
  REPORT_FILE_NAME_PATTERN_LABELS,
  REPORT_FILE_NAME_PATTERNS,
  type ReportSettings,
} from '#shared/rapor/settings.ts';
import { FolderField } from '../fields/report-fields.tsx';

export const DEFAULTS_CARD = {
  title: 'Rapor varsayılanları',
  helpTopic: 'rapor-sablon-ve-marka--rapor-varsayilanlari',
};

/** Only what the user changed himself: the rest may have been saved anew by a colleague. */
interface Changes extends Partial<Omit<ReportSettings, 'signatureBlock'>> {
  /**
   * Partial in its own right, so that a single signer or the switch can be changed alone. The base
   * type omits the field because it would otherwise demand a whole block.
   */
  signatureBlock?: Partial<ReportSignature>;
}

export function ReportDefaultsCard({ settings }: { settings: ReportSettings }) {
  // undefined stands for no changes and keeps the save button disabled; the first edit turns it
  // into an object.
  const [changes, setChanges] = useKeptEntries<Changes | undefined>('rapor.varsayilanlar', undefined, {
    shared: true,
    toSave: 'rapor varsayılanları',
  });
  // Merged field by field, since a plain spread of the changes would replace the whole block. If
  // only show was switched on, the signers' names still come from the saved settings. Spreading
  // undefined adds nothing, so no check is needed before the first edit.
  const signatureBlock = { ...settings.signatureBlock, ...changes?.signatureBlock };
  // signatureBlock must come last: changes may hold a partial block, which would otherwise
  // overwrite the merged one.
  const values = { ...settings, ...changes, signatureBlock };
  const { defaultFormat, fileNamePattern } = values;
  // Merges only the top level, which is enough for plain fields. A signature change has to go
  // through sign, or it would drop the block's earlier changes.
  const set = (change: Changes) => setChanges({ ...changes, ...change });
  // Builds on the changed part of the block, not on the merged block, so untouched signers are not
  // recorded as the user's changes. After { show: true }, typing a name for one role leaves
  // exactly those two entries.
  const sign = (change: Partial<ReportSignature>) =>
    set({ signatureBlock: { ...changes?.signatureBlock, ...change } });
  const { errorOf, clear, refuse } = useFieldIssues();
  const save = useApiMutation('rapor.settingsSave', {
    onError: refuse,
    // Runs only on success; after a refusal the changes stay, and the issues are passed to the
    // fields.
    onSuccess() {
      setChanges(undefined);
      notifySuccess('Rapor varsayılanları kaydedildi.');
    },
  });
  // Its request carries just the format and openAfter, so edits not yet saved in the form are not
  // part of it.
  const sample = useApiMutation('rapor.generateSample', {
    onError: notifyError,
    // The request can succeed without producing a file: any status other than "ok" is reported as
    // a cancelled save, in a neutral message rather than an error.
    onSuccess: (outcome) =>
      outcome.status === 'ok'
        ? notifySuccess(`Örnek rapor kaydedildi: ${outcome.report.fileName}`)
        : notifyInfo('Kaydetme iptal edildi; dosya oluşturulmadı.'),
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    clear();
    // Sends the complete merged settings, not just the changes, so untouched fields go out with
    // the values from the settings prop.
    save.mutate(values);
  };
  return (
    <AyarlarKart {...DEFAULTS_CARD} description="Bütün kullanıcıların raporlarında geçerlidir.">
      <form noValidate onSubmit={submit} className="grid gap-4">
        <div className="grid grid-cols-2 gap-3">
          <ChoiceField
            label="Biçim"
            values={REPORT_FORMATS}
            labels={REPORT_FORMAT_LABELS}
            value={defaultFormat}
            onChange={(format) => set({ defaultFormat: format })}
          />
          <ChoiceField
            label="Dosya adı"
            values={REPORT_FILE_NAME_PATTERNS}
            labels={REPORT_FILE_NAME_PATTERN_LABELS}
            value={fileNamePattern}
            onChange={(pattern) => set({ fileNamePattern: pattern })}
            hint={reportFileName('Bilanço', defaultFormat, new Date(), fileNamePattern)}
          />
        </div>
        <FolderField
          label="Kayıt klasörü"
          emptyText="Belgeler klasörü"
          value={values.defaultFolder ?? ''}
          onChange={(folder) => set({ defaultFolder: folder || null })}
          error={errorOf('defaultFolder')}
        />
        <SwitchRow
          id="rapor-excel-formul"
          label="Excel dosyalarına formüllü sayfa ekle"
          checked={values.excelFormulas}
          onChange={(excelFormulas) => set({ excelFormulas })}
        />
        <SwitchRow
          id="rapor-imza"
          label="Raporun sonuna imza alanı ekle"
          checked={signatureBlock.show}
          onChange={(show) => sign({ show })}
        />
        {signatureBlock.show && (
          <div className="grid grid-cols-3 gap-3">
            {REPORT_SIGNATURE_ROLES.map((role) => (
              <TextField
                key={role}
                label={REPORT_SIGNATURE_ROLE_LABELS[role]}
                maxLength={LONGEST_SIGNER}
                value={signatureBlock[role]}
                onChange={(name) => sign({ [role]: name })}
              />
            ))}
          </div>
        )}
        <div className="flex flex-wrap gap-2">
          <ActionButton type="submit" permission="edit" module="rapor" disabled={!changes || save.isPending}>
            Varsayılanları kaydet
          </ActionButton>
          <ActionButton
            variant="outline"
            permission="export"
            module="rapor"
            disabled={sample.isPending}
            onClick={() => sample.mutate({ format: 'pdf', openAfter: true })}
          >
            Örnek PDF üret
          </ActionButton>
        </div>
      </form>
    </AyarlarKart>
  );
}
