/*
 * Turns the Markdown of the release notes into versions with blocks of text, and picks those a
 * user should be told of. Parsing goes in three steps: the text is cut at version headings, each
 * section into paragraphs and items, and each text into marked segments only when it is drawn. The
 * order and the choice rest on compareVersions, whose null for an incomparable pair is handled
 * here.
 */
import { compareVersions } from '#shared/yonetim/surum/versions.ts';

/** Stands in a section whose notes are yet to be written. */
const NOTES_PLACEHOLDER = '(Notlar hazırlanıyor.)';
/** "## 1.2.3" or "## 1.2.3 (2026-01-31)". */
const HEADING = /^##?\s+(\d+\.\d+\.\d+\S*)(?:\s+\((\S+)\))?$/;

export interface ReleaseNoteBlock {
  type: 'paragraph' | 'item';
  /** With its inline marks. */
  text: string;
}

export interface ReleaseNoteEntry {
  version: string;
  date: string | null;
  blocks: ReleaseNoteBlock[];
}

/** The sections of the versions; what stands under any other heading is left out. */
export function parseReleaseNotes(markdown: string): ReleaseNoteEntry[] {
  const sections: { version: string; date: string | null; lines: string[] }[] = [];
  // The very array held by the latest section, so a push here fills that section. It is null
  // before the first version and under any other heading of level one or two, and lines are then
  // dropped.
  let open: string[] | null = null;
  for (const line of markdown.replaceAll('\r\n', '\n').split('\n')) {
    // A line that isn't a version heading gives an empty array and so no version. Trailing blanks
    // are cut, since the pattern must reach the end of the line.
    const [, version, date = null] = HEADING.exec(line.trimEnd()) ?? [];
    if (version) {
      open = [];
      sections.push({ version, date, lines: open });
    } else if (/^##?\s/.test(line)) open = null;
    else open?.push(line);
  }
  return sections.map(({ version, date, lines }) => ({
    version,
    date,
    blocks: parseReleaseNoteBlocks(lines.join('\n')),
  }));
}

/**
 * Neighbouring lines are joined with a space until a blank line, an item, a heading or the
 * placeholder ends the paragraph: 'a', 'b', '- c' gives the paragraph 'a b' and the item 'c'.
 */
export function parseReleaseNoteBlocks(text: string): ReleaseNoteBlock[] {
  const blocks: ReleaseNoteBlock[] = [];
  let paragraph: string[] = [];
  const endParagraph = () => {
    if (paragraph.length) blocks.push({ type: 'paragraph', text: paragraph.join(' ') });
    paragraph = [];
  };
  for (const line of text.split('\n').map((raw) => raw.trim())) {
    const item = /^[-*]\s+(.*)$/.exec(line)?.[1];
    const heading = /^#{3,}\s+(.*)$/.exec(line)?.[1];
    if (line && line !== NOTES_PLACEHOLDER && item === undefined && heading === undefined) {
      paragraph.push(line);
      continue;
    }
    endParagraph();
    if (item) blocks.push({ type: 'item', text: item });
    if (heading) blocks.push({ type: 'paragraph', text: heading });
  }
  // The last paragraph may have no line after it to end it.
  endParagraph();
  return blocks;
}

export interface InlineSegment {
  text: string;
  bold: boolean;
  code: boolean;
}

/** Splits a text at **bold** and `code`; a mark without its partner stays as it is written. */
export function parseInline(text: string): InlineSegment[] {
  const segments: InlineSegment[] = [];
  let end = 0;
  const plainUntil = (index: number) => {
    if (index > end) segments.push({ text: text.slice(end, index), bold: false, code: false });
  };
  // In '**Kur** ve `kod`' the first match covers 0 to 7, the second starts at 11, and
  // plainUntil(11) adds the ' ve ' between them.
  for (const match of text.matchAll(/\*\*([^*]+)\*\*|`([^`]+)`/g)) {
    const [whole, bold, code = ''] = match;
    plainUntil(match.index);
    segments.push({ text: bold ?? code, bold: bold !== undefined, code: bold === undefined });
    end = match.index + whole.length;
  }
  plainUntil(text.length);
  return segments;
}

/**
 * Versions that can't be compared count as equal, and the stable sort leaves them in their given
 * order.
 */
export const newestFirst = (a: ReleaseNoteEntry, b: ReleaseNoteEntry): number =>
  compareVersions(b.version, a.version) ?? 0;

/** What a user hasn't seen yet of the installed version and those before it. */
export const notesToShow = (
  entries: readonly ReleaseNoteEntry[],
  lastSeen: string | null,
  installed: string,
): ReleaseNoteEntry[] =>
  entries
    .filter(({ version, blocks }) => {
      const toInstalled = compareVersions(version, installed);
      if (!blocks.length || toInstalled === null || toInstalled > 0) return false;
      // Without a last seen version only the installed one is told, not the whole history.
      // Otherwise it must be strictly newer: 1.2.0 seen and 1.4.0 installed gives 1.4.0 and 1.3.0.
      return lastSeen === null ? toInstalled === 0 : compareVersions(version, lastSeen) === 1;
    })
    .sort(newestFirst);
