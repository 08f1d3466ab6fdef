import type { WarningSection } from '../../../rapor/document.ts';

/** A box with these messages; none without any. */
export const noteBox = (
  level: WarningSection['level'],
  title: string,
  messages: readonly (string | null)[],
): WarningSection[] => {
  const said = messages.filter((message) => message !== null);
  return said.length ? [{ type: 'warning', level, title, messages: said }] : [];
};

/** What the program reads from the figures; the reader may leave it out. */
export const commentBox = (title: string, comments: readonly string[]): WarningSection[] =>
  noteBox('bilgi', title, comments).map((box) => ({ ...box, tag: 'yorum' }));
