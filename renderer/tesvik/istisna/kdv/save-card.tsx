/*
 * Draws the form that stores the result as a new record, and the machine rows when the result has
 * to be watched. On submit it takes fresh input from the parent, checks the fields, saves, lets
 * the parent settle its draft and empties the form. If an active run was being corrected, it then
 * offers to archive that one. Messages from the local checks and from a refused save share one
 * map, keyed by field, so both appear at the same inputs.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { KdvRun } from '#shared/contracts/tesvik/istisna/kdv.ts';
import type { IstisnaContext } from '#shared/contracts/tesvik/istisna/operations.ts';
import type { KdvWizardInput } from '#shared/tesvik/istisna/kdv/input.ts';
import type { KdvWizard } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { useIstisnaStatusChange } from '../frame.tsx';
import { type MachineRow, MachineRows, machineRequest, machineRowsError } from './machine-rows.tsx';

/**
 * Missing values become empty strings, which keeps the inputs controlled. Called with null it also
 * gives the blank form that follows a successful save.
 */
const valuesOf = (run: KdvRun | null) => ({
  title: run?.title ?? '',
  projectId: run?.projectId ?? '',
  filingLineCode: run?.filingLineCode ?? '',
  filingLineSource: run?.filingLineSource ?? '',
  iadeRef: run?.iadeRef ?? '',
});

interface Props {
  wizard: KdvWizard;
  companyId: string;
  projects: IstisnaContext['projects'];
  certificateId: string;
  /** Machines of the result have to stay with their buyer. */
  watched: boolean;
  /**
   * Checked, shown and sent only while `watched` is true.
   */
  machines: readonly MachineRow[];
  onMachinesChange(rows: readonly MachineRow[]): void;
  /** None while the wizard holds an error. */
  request(): KdvWizardInput | null;
  /** The run that is being corrected. */
  opened: KdvRun | null;
  onSaved(): void;
}

/**
 * Null, undefined and a missing key all mean that the field has no error, which is why submit
 * tests the entries with Boolean.
 */
type Errors = Readonly<Record<string, string | null | undefined>>;

/** Keeps the result on screen as a record of its own. */
export function SaveCard({
  wizard,
  companyId,
  projects,
  certificateId,
  watched,
  machines,
  onMachinesChange,
  request,
  opened,
  onSaved,
}: Props) {
  // The key holds the wizard and the opened run, so text typed for one correction does not turn up
  // in another or in a new record. The initial values are passed as a function.
  const [values, setValues] = useKeptEntries(`tesvik.istisna-kaydi.${wizard}.${opened?.id ?? ''}`, () =>
    valuesOf(opened),
  );
  const [errors, setErrors] = useState<Errors>({});
  const save = useApiMutation('istisna.kdvKaydet');
  const archive = useIstisnaStatusChange();
  const { reasonFor } = usePermission();
  /** The corrected run, until the user was asked what becomes of it. */
  const [replaced, setReplaced] = useState(opened?.status === 'aktif' ? opened : null);
  // Gives label, value, error and handler for one input, so the key ties the typed text to the
  // message of the same field.
  const field = (key: keyof typeof values, label: string) => ({
    label,
    value: values[key],
    error: errors[key],
    onChange: (value: string) => setValues({ ...values, [key]: value }),
  });

  const submit = async () => {
    const input = request();
    // An invalid wizard is reported at the title, ahead of the title's own length check. The
    // length counts trimmed text: "ab " has 2 characters and fails, "abc" passes. A filing line
    // code needs a source, but a source without a code is accepted.
    const wrong: Errors = {
      title:
        (!input && 'Önce sihirbazdaki hataları düzeltin.') ||
        (values.title.trim().length < 3 ? 'Kayıt adı en az 3 karakter olmalıdır.' : null),
      filingLineSource:
        values.filingLineCode.trim() && !values.filingLineSource.trim()
          ? 'Beyan satırı kodunu kaynağıyla birlikte yazın.'
          : null,
      machines: watched ? machineRowsError(machines) : null,
    };
    // Set before the early return and also when nothing is wrong, so messages of an earlier
    // attempt disappear.
    setErrors(wrong);
    if (!input || Object.values(wrong).some(Boolean)) return;
    try {
      // `...values` has to come before projectId, since the later key replaces the empty string
      // with null. The other texts are sent as typed, without trimming. Machine rows still held
      // from an earlier result are left out when this one needs no watching.
      await save.mutateAsync({
        companyId,
        input,
        ...values,
        projectId: values.projectId || null,
        certificateId: certificateId || null,
        machines: watched ? machines.map(machineRequest) : [],
      });
      // Reached only once the save has succeeded; a refused save jumps to the catch and leaves the
      // typed values alone. Clearing `replaced` takes effect with the next render, so the
      // condition below still sees the corrected run, while a later save will not ask about it
      // again. The question is asked only if reasonFor gives no objection to either editing or
      // deleting.
      onSaved();
      setValues(valuesOf(null));
      notifySuccess('KDV sonucu kaydedildi. Beyanname, tahakkuk veya iade kaydı oluşturulmadı.');
      setReplaced(null);
      // Until it is archived, both count.
      if (replaced && !reasonFor('edit', 'tesvik') && !reasonFor('delete', 'tesvik'))
        archive.ask({
          record: replaced,
          companyId,
          target: 'kdv',
          label: `${replaced.title} (düzelttiğiniz önceki kayıt)`,
        });
    } catch (error) {
      // Replaces the whole map, so only the fields named by the refusal stay marked; the toast
      // also covers an error that belongs to no field.
      setErrors(fieldErrorsOf(error));
      notifyError(error);
    }
  };

  return (
    <>
      {watched && <MachineRows rows={machines} onChange={onMachinesChange} error={errors.machines} />}
      <Card
        title="Sonucu kaydet"
        description="Kayıt sonradan değişmez; düzeltmek için kaydı sihirbazda açıp yeniden kaydedin, sonra eskisini arşive alın."
      >
        <div className="grid gap-4 sm:grid-cols-2 xl:grid-cols-3">
          <TextField {...field('title', 'Kayıt adı')} required maxLength={200} />
          <SelectField
            {...field('projectId', 'Destek projesi')}
            emptyLabel="Bağlı değil"
            options={projects.map(({ id, code, title }) => ({ value: id, label: `${code} · ${title}` }))}
          />
          <TextField {...field('iadeRef', 'KDV iade analizi')} hint="Varsa analizin adı ya da numarası." />
          <TextField {...field('filingLineCode', 'Beyan satırı kodu')} maxLength={40} />
          <TextField
            {...field('filingLineSource', 'Kodun kaynağı')}
            hint="GİB e-Beyan KDV rehberinde okuduğunuz yer."
            maxLength={300}
          />
        </div>
        {errors.certificateId && (
          <p role="alert" className="text-danger text-sm">
            {errors.certificateId}
          </p>
        )}
        <ActionButton
          className="justify-self-start"
          permission="create"
          module="tesvik"
          disabled={save.isPending}
          onClick={submit}
        >
          {save.isPending ? 'Kaydediliyor…' : 'Kaydet'}
        </ActionButton>
      </Card>
      {archive.dialog}
    </>
  );
}
