/*
 * Edits a scheduled report in a drawer, or creates one when no row is given. One state object
 * holds the whole form: it is filled from the row, changed field by field, and turned back into
 * the shape of the contract on submit. Choosing a report also resets the fields that depend on it.
 * A refused save keeps the drawer open and its issues appear at the fields; a successful one
 * closes it.
 */
import { useState } from 'react';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { FormSection } from '#kit/form/plain-fields.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { useFieldIssues } from '#kit/messages/use-field-issues.ts';
import { AddressField, addressesOf } from '#kit/report/share/address-field.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import type { ScheduledReport } from '#shared/contracts/rapor/schedules.ts';
import { REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import { LONGEST_MONTH, REPORT_SCHEDULES, WEEKDAY_LABELS } from '#shared/rapor/schedule.ts';
import { defaultParams } from '../fields/params.ts';
import { AUTO_TEMPLATE, FolderField, ReportSelect, TemplateSelect } from '../fields/report-fields.tsx';
import { ReportParamsForm } from '../fields/report-params-form.tsx';

const SCHEDULE_LABELS = { gunluk: 'Her gün', haftalik: 'Her hafta', aylik: 'Her ay' };
/**
 * The values are strings for the select field, and the form turns the chosen one back into a
 * number. For months, index 0 gives the value '1' and the label '1. gün', up to LONGEST_MONTH.
 * There is no entry for 'gunluk', so the day field must stay hidden for it.
 */
const DAY_OPTIONS = {
  haftalik: Object.entries(WEEKDAY_LABELS).map(([value, label]) => ({ value, label })),
  aylik: Array.from({ length: LONGEST_MONTH }, (_, index) => ({
    value: `${index + 1}`,
    label: `${index + 1}. gün`,
  })),
};

/**
 * Two fields are held in another shape than in the record: a null template becomes AUTO_TEMPLATE,
 * and the recipients become one text, so ['a', 'b'] is edited as 'a, b'. submit() reverses both,
 * and a change to one side needs the same change on the other.
 */
const stateOf = (row: ScheduledReport | null) => ({
  name: row?.name ?? '',
  reportCode: row?.reportCode ?? '',
  format: row?.format ?? 'pdf',
  schedule: row?.schedule ?? 'gunluk',
  dayOf: row?.dayOf ?? 1,
  timeOfDay: row?.timeOfDay ?? '07:00',
  params: row?.params ?? {},
  templateId: row?.templateId ?? AUTO_TEMPLATE,
  outputFolder: row?.outputFolder ?? '',
  emailTo: row?.emailTo.join(', ') ?? '',
});

export function ScheduleForm({
  schedule: row,
  onClose,
}: {
  schedule: ScheduledReport | null;
  onClose(): void;
}) {
  // Built once and then kept, so a later render with another row object neither overwrites what
  // was typed nor disturbs the comparison for dirty.
  const [start] = useState(() => stateOf(row));
  const [state, setState] = useState(start);
  // Merges into the latest state, so two changes in the same event don't undo each other. Each
  // call makes a new object, so the form counts as dirty even after a value is typed back to what
  // it was.
  const set = (change: Partial<typeof state>) => setState((last) => ({ ...last, ...change }));
  const { company } = useAppContext();
  const { data: catalog = [] } = useApiQuery('rapor.catalog', {});
  const { errorOf, clear, refuse } = useFieldIssues(
    'Kayıt başka bir oturumda değişti. Listeyi yenileyip yeniden deneyin.',
  );
  const close = useOwnClose(onClose);
  const save = useApiMutation('rapor.scheduleSave', {
    onError: refuse,
    onSuccess() {
      notifySuccess(row ? 'Zamanlanmış rapor güncellendi.' : 'Zamanlanmış rapor eklendi.');
      close();
    },
  });
  // Undefined while the catalog loads, when nothing is chosen, or when the saved report is no
  // longer listed. The fields that depend on the report are then hidden, but their values stay in
  // the state and are submitted.
  const report = catalog.find(({ code }) => code === state.reportCode);
  // The key serves both the state and the issues, so a field shows its error only if the issue
  // carries the same name.
  const bound = (key: 'name' | 'timeOfDay' | 'templateId' | 'outputFolder' | 'emailTo') => ({
    value: state[key],
    error: errorOf(key),
    onChange: (value: string) => set({ [key]: value }),
  });

  function chooseReport(reportCode: string) {
    const chosen = catalog.find(({ code }) => code === reportCode);
    if (!chosen) return;
    // The format stays if the new report offers it. Otherwise the report's first format is taken:
    // with 'pdf' chosen and a report that doesn't list it, formats[0] wins. The last fallback is
    // for a report that lists no formats.
    const format = chosen.formats.includes(state.format) ? state.format : (chosen.formats[0] ?? 'pdf');
    // The parameters are replaced and not merged, since the old ones belong to the specs of the
    // previous report. The template goes back to automatic for the same reason.
    set({
      reportCode,
      format,
      templateId: AUTO_TEMPLATE,
      params: defaultParams(chosen.params, company?.id ?? null),
    });
  }
  // Earlier issues are cleared before the call, so those shown afterwards come from this attempt.
  function submit() {
    clear();
    const templateId = state.templateId === AUTO_TEMPLATE ? null : state.templateId;
    // The state is spread first, so that templateId and emailTo below override their form shapes.
    // For a new schedule id and version are undefined; for an existing one the version is that of
    // the given row, which lets a change made meanwhile in another session be noticed.
    save.mutate({
      ...state,
      id: row?.id,
      version: row?.version,
      templateId,
      emailTo: addressesOf(state.emailTo),
    });
  }
  // The drawer is dirty once state is no longer the very object in start. Locked reports are left
  // out of the choice except the one already chosen, so editing an old schedule still shows its
  // report. A change of the repetition puts dayOf back to 1, because a day such as 31 of 'aylik'
  // has no meaning among the weekdays of 'haftalik'.
  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      title={row ? 'Zamanlanmış raporu düzenle' : 'Rapor zamanla'}
      description="Rapor, zamanlamayı oluşturan kullanıcının yetkileriyle üretilir."
      onSubmit={submit}
      submitting={save.isPending}
      dirty={state !== start}
    >
      <TextField label="Ad" required {...bound('name')} />
      <ReportSelect
        label="Rapor"
        reports={catalog.filter((one) => !one.lockedReason || one === report)}
        value={state.reportCode}
        onChange={chooseReport}
        error={errorOf('reportCode')}
      />
      {report && (
        <div className="grid grid-cols-2 gap-3">
          <ReportParamsForm
            specs={report.params}
            values={state.params}
            onChange={(params) => set({ params })}
            errorOf={errorOf}
            relativeDates
          />
          <ChoiceField
            label="Biçim"
            className="col-start-1"
            values={report.formats}
            labels={REPORT_FORMAT_LABELS}
            value={state.format}
            onChange={(format) => set({ format })}
            error={errorOf('format')}
          />
          <TemplateSelect reportCode={report.code} {...bound('templateId')} />
        </div>
      )}
      <FormSection title="Ne zaman">
        <div className="col-span-full grid grid-cols-3 gap-3">
          <ChoiceField
            label="Tekrar"
            values={REPORT_SCHEDULES}
            labels={SCHEDULE_LABELS}
            value={state.schedule}
            onChange={(schedule) => set({ schedule, dayOf: 1 })}
          />
          {state.schedule !== 'gunluk' && (
            <SelectField
              label="Gün"
              options={DAY_OPTIONS[state.schedule]}
              value={String(state.dayOf)}
              onChange={(day) => set({ dayOf: Number(day) })}
              error={errorOf('dayOf')}
              hint={state.schedule === 'aylik' ? 'Ay daha kısaysa son günü.' : undefined}
            />
          )}
          <TextField label="Saat" placeholder="SS:DD" maxLength={5} required {...bound('timeOfDay')} />
        </div>
      </FormSection>
      <FormSection title="Nereye">
        <div className="col-span-full grid gap-3">
          <FolderField label="Çıktı klasörü" {...bound('outputFolder')} />
          <AddressField
            label="E-posta alıcıları"
            hint="İsteğe bağlı; virgülle ayırın. Programın SMTP hesabıyla gönderilir."
            {...bound('emailTo')}
          />
        </div>
      </FormSection>
    </FormDrawer>
  );
}
