import { useEffect, useState } from 'react';
import { SelectField, TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { Notice } from '#kit/form/notice.tsx';
import type { Option } from '#kit/form/option-select.tsx';
import { SAVES_SHOWN_RESULT } from '#kit/form/saved-result.ts';

const WIDTH = 480;
const SHORTEST_NAME = 2;
const LONGEST_NAME = 120;

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description: string;
  /** A short line about what is being saved. */
  context?: string;
  nameLabel?: string;
  defaultName: string;
  defaultNote?: string;
  shortNameMessage?: string;
  /** A choice between name and note, such as the company to which the record is tied. It starts at its first option. */
  link?: { label: string; hint: string; options: readonly Option[]; disabled?: boolean };
  /** The form has changed since the result that is saved. */
  stale?: boolean;
  submitting: boolean;
  /** What the main process refused. */
  errors?: FieldErrorMap;
  /** The screen closes the drawer once it has saved. */
  onSave(saved: { name: string; note: string; link: string }): unknown;
}

/** Names a result that is to be kept. */
export function SaveDrawer({
  nameLabel = 'Kayıt adı',
  defaultName,
  defaultNote = '',
  shortNameMessage = 'Kayda en az 2 karakterlik bir ad verin.',
  link,
  stale,
  errors = {},
  onSave,
  ...drawer
}: Props) {
  const firstLink = link?.options[0]?.value ?? '';
  const [name, setName] = useState(defaultName);
  const [note, setNote] = useState(defaultNote);
  const [linked, setLinked] = useState(firstLink);
  const [nameError, setNameError] = useState<string | null>(null);

  useEffect(() => {
    if (!drawer.open) return;
    setName(defaultName);
    setNote(defaultNote);
    setLinked(firstLink);
    setNameError(null);
  }, [drawer.open, defaultName, defaultNote, firstLink]);

  function submit() {
    const tooShort = name.trim().length < SHORTEST_NAME;
    setNameError(tooShort ? shortNameMessage : null);
    if (!tooShort) return onSave({ name: name.trim(), note: note.trim(), link: linked });
  }

  return (
    <FormDrawer
      {...drawer}
      width={WIDTH}
      dirty={name !== defaultName || note.trim() !== defaultNote}
      onSubmit={submit}
    >
      {stale && <Notice tone="warning">{SAVES_SHOWN_RESULT}</Notice>}
      <TextField
        required
        label={nameLabel}
        maxLength={LONGEST_NAME}
        value={name}
        onChange={setName}
        error={nameError ?? errors.title ?? errors.name}
      />
      {link && <SelectField required {...link} value={linked} onChange={setLinked} />}
      <TextAreaField label="Not" value={note} onChange={setNote} error={errors.note} />
    </FormDrawer>
  );
}
