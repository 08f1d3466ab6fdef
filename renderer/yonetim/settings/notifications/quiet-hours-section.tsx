/*
 * Shows the stored quiet hours in a form with a switch and two times, and saves them together on
 * submit. The form works on its own copy of the stored values and reports under the key
 * 'sessiz-saatler' whether that copy differs from them. When a save is refused, the messages go to
 * the fields by their path, or to a toast if the error names no field.
 */
import { type FormEvent, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { AyarlarKart } from '../settings-card.tsx';
import { SwitchRow } from '../switch-row.tsx';
import { useAyarlarDegisiklik } from '../unsaved.ts';

type QuietHours = OperationOutput<'bildirim.tercihler'>['quietHours'];

export function QuietHoursSection({ quietHours }: { quietHours: QuietHours }) {
  return (
    <AyarlarKart
      title="Sessiz saatler"
      description="Belirlediğiniz saatlerde Windows bildirimi gösterilmez."
      note="Bildirim merkezi etkilenmez; sistem bildirimleri dahil tüm bildirimler zil simgesinde görünmeye devam eder."
    >
      {/* New stored values replace what was typed. */}
      <HoursForm key={quietHours.version} stored={quietHours} />
    </AyarlarKart>
  );
}

/**
 * Built from the values the save answered with, not from the form, so it tells what was stored.
 */
const savedMessage = ({ enabled, start, end }: QuietHours) =>
  enabled
    ? `Sessiz saatler kaydedildi: ${start}–${end} arasında Windows bildirimi gösterilmez.`
    : 'Sessiz saatler kapatıldı; Windows bildirimleri her saatte gösterilir.';

function HoursForm({ stored }: { stored: QuietHours }) {
  // The state takes `stored` on the first render only. Later values reach the form because its key
  // is the version: a new version mounts it afresh.
  const [hours, setHours] = useState(stored);
  const [errors, setErrors] = useState<ReadonlyMap<string, string>>(new Map());
  const { enabled, start, end } = hours;
  // The version is left out, as no input changes it. A time that is typed back to its stored value
  // is no edit any more.
  const dirty = enabled !== stored.enabled || start !== stored.start || end !== stored.end;
  useAyarlarDegisiklik('sessiz-saatler', dirty);
  const save = useApiMutation('bildirim.sessizSaatlerGuncelle', {
    onSuccess: (saved) => notifySuccess(savedMessage(saved)),
    onError(error) {
      const issues = fieldIssuesOf(error);
      setErrors(new Map(issues.map(({ path, message }) => [path, message])));
      if (!issues.length) notifyError(error);
    },
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Messages of the previous attempt go before the new one starts, or a corrected field would
    // keep its old error after a successful save.
    setErrors(new Map());
    // The whole state is sent, so the times go along even when the switch is off and their inputs
    // are disabled, and so does the version the form was opened with.
    save.mutate(hours);
  };
  // A function that returns elements, not a component: a component declared in here would be a new
  // type on each render, and its input would lose the focus at every change.
  const time = (name: 'start' | 'end', label: string) => (
    <FormField label={label} htmlFor={`sessiz-${name}`} error={errors.get(name)}>
      <Input
        id={`sessiz-${name}`}
        type="time"
        step={60}
        disabled={!enabled}
        value={hours[name]}
        onChange={(event) => setHours({ ...hours, [name]: event.target.value })}
        className="w-32 tabular-nums"
      />
    </FormField>
  );
  return (
    <form noValidate aria-busy={save.isPending} onSubmit={submit} className="grid gap-4">
      <SwitchRow
        id="sessiz-saatler"
        label="Sessiz saatleri kullan"
        spokenLabel="Sessiz saatler"
        checked={enabled}
        onChange={(on) => setHours({ ...hours, enabled: on })}
      />
      <div className="flex flex-wrap items-end gap-3">
        {time('start', 'Başlangıç')}
        {time('end', 'Bitiş')}
        <Button type="submit" disabled={save.isPending}>
          Sessiz saatleri kaydet
        </Button>
      </div>
      <p className="text-muted text-xs">
        Başlangıç bitişten büyükse aralık gece yarısını aşar (ör. 18:00–08:00 akşamdan sabaha kadar). Saatler
        bu bilgisayarın saatine göredir.
      </p>
    </form>
  );
}
