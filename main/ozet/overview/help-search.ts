/*
 * Searches the user's booklet in memory and returns the best matches with a snippet each. The
 * index file is read and folded into a cached list, the query is folded the same way, and each
 * entry is ranked, sorted and cut to the limit. Queries and entries must go through the same
 * folding, or equal words would no longer meet. Failures in reading or searching end as an answer
 * with a note.
 */
import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { HelpResult, HelpSearch } from '#shared/contracts/ozet/genelbakis.ts';
import { foldChars } from '#shared/text/folding.ts';
import { HELP_INDEX_FILE, resolveHelpDir } from '../../yonetim/help/booklet-folder.ts';

export const YARDIM_SONUC_SINIRI = 8;
const SNIPPET_LENGTH = 140;
/** A match nearer to the beginning is shown from there. */
const FIRST_CUT = 40;
const BEFORE_MATCH = 30;

interface IndexEntry {
  id: string;
  title: string;
  path: string;
  text: string;
  level: number;
}

/**
 * The folded copies are kept beside the originals: matching uses the former, and the user sees the
 * latter.
 */
interface PreparedEntry extends IndexEntry {
  foldedTitle: string;
  foldedPath: string;
  foldedText: string;
}

const displayText = (text: string) => text.replace(/\s+/g, ' ').trim();
/**
 * Positions found in folded text are used to cut the displayed text, so folding has to keep one
 * character for one.
 */
const foldHelp = (text: string) => foldChars(displayText(text));

const prepare = (entry: IndexEntry): PreparedEntry => ({
  ...entry,
  foldedTitle: foldHelp(entry.title),
  foldedPath: foldHelp(entry.path),
  foldedText: foldHelp(entry.text),
});

/**
 * Holds a single file; loading another folder's index replaces it.
 */
let cached: { file: string; modifiedAt: number; entries: readonly PreparedEntry[] } | undefined;

/** Reads and folds the index once for each change of its file. */
export function loadIndex(folder: string): readonly PreparedEntry[] {
  const file = join(folder, HELP_INDEX_FILE);
  // Taken before the read: if the file changes in between, the stored time is the older one and
  // the next call reads again.
  const modifiedAt = statSync(file).mtimeMs;
  if (cached?.file === file && cached.modifiedAt === modifiedAt) return cached.entries;
  const { entries }: { entries?: unknown } = JSON.parse(readFileSync(file, 'utf8'));
  const prepared = Array.isArray(entries) ? entries.map(prepare) : [];
  // Set only after parsing and folding succeed, so a broken file never enters the cache.
  cached = { file, modifiedAt, entries: prepared };
  return prepared;
}

export function snippetOf({ text, foldedText }: PreparedEntry, tokens: readonly string[]): string {
  const shown = displayText(text);
  // Words that occur only in the title or path have no place in the text and are left out.
  const places = tokens.map((token) => foldedText.indexOf(token)).filter((place) => place >= 0);
  const first = Math.min(...places);
  const cut = places.length > 0 && first >= FIRST_CUT;
  // With 305 characters and a match at 100, the snippet starts at 70. A match at 290 starts it at
  // 165 instead of 260, so that the full 140 characters are still shown.
  const start = cut ? Math.max(0, Math.min(first - BEFORE_MATCH, shown.length - SNIPPET_LENGTH)) : 0;
  const end = start + SNIPPET_LENGTH;
  return `${cut ? '…' : ''}${shown.slice(start, end)}${end < shown.length ? '…' : ''}`;
}

/** 0 is best; null when a word is found nowhere. */
function rankOf(entry: PreparedEntry, query: string, tokens: readonly string[]): number | null {
  const { foldedTitle, foldedPath, foldedText } = entry;
  const all = (text: string) => tokens.every((token) => text.includes(token));
  // The words may be spread over title, path and text. The joining space keeps a word from
  // matching across the border of two fields.
  if (!all([foldedTitle, foldedPath, foldedText].join(' '))) return null;
  if (foldedTitle.startsWith(query)) return 0;
  if (foldedTitle.includes(query)) return 1;
  // Here the words stand in the title but not as the typed phrase; the next step also accepts the
  // path, and what remains needed the text.
  if (all(foldedTitle)) return 2;
  return all(`${foldedTitle} ${foldedPath}`) ? 3 : 4;
}

export function searchPrepared(entries: readonly PreparedEntry[], text: string): HelpResult[] {
  const query = foldHelp(text);
  // A blank query would otherwise split into one empty word, which every entry contains.
  if (!query) return [];
  const tokens = query.split(' ');
  return entries
    .flatMap((entry) => {
      // Doubling the rank leaves room for the chapter's extra point: a chapter of rank 0 scores 1,
      // behind sections of rank 0 and ahead of those of rank 1. Equal scores keep the order of the
      // index.
      const rank = rankOf(entry, query, tokens);
      // A chapter comes after the sections that match as well.
      return rank === null ? [] : [{ entry, score: rank * 2 + (entry.level === 1 ? 1 : 0) }];
    })
    .sort((a, b) => a.score - b.score)
    .slice(0, YARDIM_SONUC_SINIRI)
    .map(({ entry }) => ({
      id: entry.id,
      title: entry.title,
      path: entry.path,
      snippet: snippetOf(entry, tokens),
    }));
}

/** Searches the user's booklet; a booklet that can't be used is an answer, not a failure. */
export function searchHelp(query: string, folder = resolveHelpDir()): HelpSearch {
  const unavailable = (note: string): HelpSearch => ({ query, available: false, note, results: [] });
  // Tested apart from reading, so that a missing booklet and an unreadable one get different
  // notes.
  if (!folder || !existsSync(join(folder, HELP_INDEX_FILE)))
    return unavailable(
      'Kullanım kitapçığı bu kurulumda bulunamadı; Yardım araması yapılamadı. Programı yeniden kurun.',
    );
  try {
    return { query, available: true, note: null, results: searchPrepared(loadIndex(folder), query) };
  } catch {
    return unavailable('Kitapçık arama dizini okunamadı; Yardım araması yapılamadı. Programı yeniden kurun.');
  }
}
