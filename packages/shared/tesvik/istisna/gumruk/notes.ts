/*
 * Turns the evaluation of a customs file into short sentences sorted into critical, attention and
 * next lists. An inactive or ended file adds nothing. Otherwise the sentences are appended to the
 * notes object passed in, which is also returned, so one object can gather the notes of several
 * files.
 */
import { formatTRY } from '../../../text/display.ts';
import { type ExemptionNotes, emptyNotes } from '../notes.ts';
import type { GumrukEvaluation } from './evaluation.ts';
import { GUMRUK_ENDED_STATUSES, type GumrukFileStatus } from './vocabulary.ts';

/**
 * These limits cut from the end, so the order in which the evaluation lists its notes and actions
 * decides which ones are shown.
 */
const MOST_FX_NOTES = 2;
const MOST_ACTIONS = 3;

interface NotedFile {
  code: string;
  status: 'aktif' | 'arsiv';
  fileStatus: GumrukFileStatus;
}

/** Adds what an open file asks of its reader. */
export function gumrukNotes(
  { code, status, fileStatus }: NotedFile,
  { blockers, document, offPurpose, taxes, fxNotes, nextActions }: GumrukEvaluation,
  notes: ExemptionNotes = emptyNotes(),
): ExemptionNotes {
  if (status !== 'aktif' || GUMRUK_ENDED_STATUSES.includes(fileStatus)) return notes;
  // The file code goes before each sentence because notes of different files can share a list.
  const say = (list: keyof ExemptionNotes, ...sentences: readonly string[]) =>
    notes[list].push(...sentences.map((sentence) => `${code}: ${sentence}`));
  say('critical', ...blockers);
  if (document.state === 'suresi_doldu') say('critical', 'muafiyet belgesinin süresi dolmuş.');
  if (offPurpose.length)
    say(
      'critical',
      'amaç dışı kullanım kaydı var; muafiyetin geri alınması gündeme gelir, mali müşavirle değerlendirin.',
    );
  if (document.state === 'dogrulanmali')
    say('attention', 'belge türünün güncel geçerliliği doğrulanmadı; muafiyet kesin sayılmadı.');
  if (document.state === 'belge_yok' || document.state === 'eksik_bilgi')
    say('attention', 'muafiyet belgesi eksik; muafiyet kesin sayılmadı.');
  for (const { label, exemptUnverified } of taxes)
    if (exemptUnverified.greaterThan(0))
      say(
        'attention',
        `${label} için muaf işaretlenen ${formatTRY(exemptUnverified)} doğrulanmadı (muaf varsayılmadı).`,
      );
  say('attention', ...fxNotes.slice(0, MOST_FX_NOTES));
  say('next', ...nextActions.slice(0, MOST_ACTIONS));
  return notes;
}
