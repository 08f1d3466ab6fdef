import type { KeyboardEvent } from 'react';
import { readDate, wholeYear } from '#shared/sheets/list-cells.ts';
import { typeInto } from './pasted.ts';

interface Entry {
  /** What was typed, each separator as a point. */
  text: string;
  /** What the field held before. */
  held: string;
}

/** What is being typed into a field. */
const entries = new WeakMap<HTMLInputElement, Entry>();

/** The day or month that an entry says; what it leaves out stays as the field held it. */
function entered({ text, held }: Entry, { type, value }: HTMLInputElement): string | null {
  // A field whose month was taken out again holds no date, but still shows its day.
  const [heldYear = '', , heldDay = ''] = (held || value).split('-');
  const parts = text.split('.');
  if (type === 'month') return parts.length === 2 ? (readDate(`1.${text}`)?.slice(0, 7) ?? null) : null;
  if (parts.length === 3) return readDate(text);
  if (parts.length !== 2) return null;
  return readDate(parts[1]?.length === 4 ? `${heldDay}.${text}` : `${text}.${heldYear}`);
}

/** Whoever presses on a part of the date goes on from there. */
export const beginDate = (input: HTMLInputElement): boolean => entries.delete(input);

/**
 * The browser's date field doesn't hear separators: of 3.11.2025 it makes the 31st of December, of 5.1.2026 the 5th.
 * So what was typed with them is read here, as soon as its year is whole.
 */
export function typeDate(event: KeyboardEvent<HTMLInputElement>): void {
  const { currentTarget: input, key } = event;
  if (key === 'Enter' || key === 'Tab') completeDate(input);
  if (key === 'Shift' || event.ctrlKey || event.metaKey || event.altKey) return;
  if (!/^[\d.,/ -]$/.test(key)) {
    entries.delete(input);
    return;
  }
  const { text, held } = entries.get(input) ?? { text: '', held: input.value };
  const entry = { text: text + (/\d/.test(key) ? key : '.'), held };
  entries.set(input, entry);
  const date = /\.\d{4}$/.test(entry.text) && entered(entry, input);
  if (!date) return;
  event.preventDefault();
  entries.delete(input);
  typeInto(input, date);
}

/**
 * Whoever types 2026 passes through the year 20, so a short entry is only completed when the field is left or sent. A
 * year of one digit is none: the day or month that was meant went there, since the field had already moved on.
 */
export function completeDate(input: HTMLInputElement): void {
  const entry = entries.get(input);
  entries.delete(input);
  const date = entry && entered(entry, input);
  const [, year, rest = ''] = /^00([1-9]\d)(-.+)$/.exec(input.value) ?? [];
  if (date) typeInto(input, date);
  else if (year) typeInto(input, wholeYear(Number(year)) + rest);
}
