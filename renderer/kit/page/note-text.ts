export interface NoteText {
  summary: string;
  detail: string;
}

/** A semicolon, or the full stop of a word: "4." and "md." end no sentence. */
const BOUNDARY = /(?:;|(?<=\p{L}{4})\.)\s+(?=\S)/u;

/** Cuts a notice into the one line that is always shown and the rest. */
export function splitNoteText(text: string): NoteText {
  const whole = text.trim();
  const boundary = BOUNDARY.exec(whole);
  if (!boundary) return { summary: whole, detail: '' };
  const rest = whole.slice(boundary.index + boundary[0].length);
  const [first = ''] = rest;
  return {
    summary: `${whole.slice(0, boundary.index)}.`,
    detail: first.toLocaleUpperCase('tr') + rest.slice(first.length),
  };
}
