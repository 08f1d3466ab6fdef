import { createContext, useContext } from 'react';

/** The message below a field, which its control names for screen readers. */
export interface FieldNote {
  controlId: string;
  noteId: string;
  invalid: boolean;
}

export const FieldNoteContext = createContext<FieldNote | null>(null);

/** The marks of the control that the surrounding field's message is about. */
export function useFieldNote(id: string | undefined) {
  const note = useContext(FieldNoteContext);
  if (!note || note.controlId !== id) return {};
  return { 'aria-describedby': note.noteId, 'aria-invalid': note.invalid || undefined };
}
