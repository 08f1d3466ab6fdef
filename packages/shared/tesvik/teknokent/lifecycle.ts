// A project's stage changes only through dated events, each checked against what happened before.

import { isIsoDate } from '../../dates/iso-date.ts';
import { formatDate } from '../../text/dates.ts';
import {
  TGB_EVENT_LABELS,
  TGB_REFEREE_LABELS,
  TGB_STAGE_LABELS,
  TGB_TERMINAL_STAGES,
  type TgbEventKind,
  type TgbRefereeResult,
  type TgbStage,
} from './records.ts';

/**
 * Shared by the referee result and the acceptance. A further result may therefore replace an
 * earlier one, and an acceptance may follow an application that has no recorded result.
 */
const BEFORE_DECISION = ['basvuruldu', 'degerlendirildi'] as const;

/** Where an event leads from each stage that it may follow. */
const TRANSITIONS: Readonly<Record<TgbEventKind, Readonly<Partial<Record<TgbStage, TgbStage>>>>> = {
  // After a refusal or a request for corrections the project is handed in again.
  basvuru: { taslak: 'basvuruldu', degerlendirildi: 'basvuruldu' },
  hakem_sonucu: Object.fromEntries(BEFORE_DECISION.map((stage) => [stage, 'degerlendirildi'])),
  kabul: Object.fromEntries(BEFORE_DECISION.map((stage) => [stage, 'kabul_edildi'])),
  uzatma: { kabul_edildi: 'kabul_edildi' },
  kapsam_degisikligi: { kabul_edildi: 'kabul_edildi' },
  kapanis: { kabul_edildi: 'tamamlandi' },
  cikis: { kabul_edildi: 'cikti', tamamlandi: 'cikti' },
  iptal: {
    taslak: 'iptal_edildi',
    basvuruldu: 'iptal_edildi',
    degerlendirildi: 'iptal_edildi',
    kabul_edildi: 'iptal_edildi',
  },
};

/**
 * The part of an event that later checks read back from history; a new event carries more.
 */
interface PastEvent {
  kind: TgbEventKind;
  eventDate: string;
  refereeResult: TgbRefereeResult | null;
}

export interface NewTgbEvent extends PastEvent {
  ref: string | null;
  /**
   * Read only for an extension; other kinds of event ignore it.
   */
  newEndDate: string | null;
  note: string | null;
}

/**
 * ISO dates sort correctly as plain strings. toSorted returns a copy and is stable, so the
 * caller's array stays as it was and events of the same day keep the order in which they were
 * passed in.
 */
const byDate = <Event extends PastEvent>(events: readonly Event[]): Event[] =>
  events.toSorted((a, b) => (a.eventDate < b.eventDate ? -1 : Number(a.eventDate > b.eventDate)));

/**
 * Searches from the latest date backwards and skips referee events without a result. For "olumsuz"
 * followed by "olumlu" it returns "olumlu"; with no result at all it returns null.
 */
export const latestRefereeResult = (history: readonly PastEvent[]): TgbRefereeResult | null =>
  byDate(history).findLast(({ kind, refereeResult }) => kind === 'hakem_sonucu' && refereeResult)
    ?.refereeResult ?? null;

type Outcome = { ok: false; message: string } | { ok: true; stage: TgbStage; warnings: string[] };

/** Whether the event may follow; what it may not lack comes back as a message, what it should have as a warning. */
export function applyTgbEvent(
  stage: TgbStage,
  history: readonly PastEvent[],
  event: NewTgbEvent,
  currentEnd: string | null,
): Outcome {
  const refuse = (message: string): Outcome => ({ ok: false, message });
  const label = TGB_EVENT_LABELS[event.kind];
  const stageLabel = TGB_STAGE_LABELS[stage];
  // Has to come before the date comparison below, since comparing strings puts dates in order only
  // when both are in ISO form.
  if (!isIsoDate(event.eventDate)) return refuse(`${label} için geçerli bir tarih girilmelidir.`);
  // TRANSITIONS has no entry for these stages either, so this test exists for its own message,
  // which points the user to a note instead.
  if (TGB_TERMINAL_STAGES.includes(stage))
    return refuse(
      `Proje "${stageLabel}" aşamasında olduğu için yeni olay eklenemez. Hatalı bir kayıt varsa geçmişi düzeltmek için gerekçeli not ekleyin.`,
    );
  // Undefined means the event may not follow this stage. Events that leave the stage alone, such
  // as an extension, map it to itself so that they are not refused here.
  const next = TRANSITIONS[event.kind][stage];
  if (!next) return refuse(`"${label}" olayı "${stageLabel}" aşamasındaki bir projeye eklenemez.`);
  // History can only grow forwards: an event on the same day as the last one is accepted, one a
  // day earlier is refused. An empty history sets no limit.
  const last = byDate(history).at(-1);
  if (last && event.eventDate < last.eventDate)
    return refuse(
      `${label} tarihi, son kayıtlı olayın tarihinden (${formatDate(last.eventDate)}) önce olamaz.`,
    );
  // The history passed on does not yet contain the new event, so an acceptance is judged by
  // results recorded before it.
  const checked = contentOf(event, history, currentEnd);
  // Both shapes are plain objects, so the presence of the refusal key tells them apart; otherwise
  // the spread adds the warnings.
  return 'refusal' in checked ? refuse(checked.refusal) : { ok: true, stage: next, ...checked };
}

/**
 * Judges what the event carries, once its date and the stage have been accepted. A refusal stops
 * the event, whereas a warning lets it through and is handed back with the new stage.
 */
function contentOf(
  event: NewTgbEvent,
  history: readonly PastEvent[],
  currentEnd: string | null,
): { refusal: string } | { warnings: string[] } {
  // Trimmed first, so a reference or note of spaces alone counts as missing.
  const ref = event.ref?.trim();
  const note = event.note?.trim();
  switch (event.kind) {
    case 'hakem_sonucu':
      return event.refereeResult ? { warnings: [] } : { refusal: 'Hakem sonucu için sonuç seçilmelidir.' };
    case 'kabul': {
      if (!ref)
        return {
          refusal:
            '"Kabul edildi" için onay numarası girilmelidir; başvuru yapılmış olması kabul edilmiş olması anlamına gelmez.',
        };
      const result = latestRefereeResult(history);
      // Only the latest result counts. After "duzeltme_istendi" the acceptance is refused until a
      // later "olumlu" is recorded, while a history with no result passes with a warning.
      if (result && result !== 'olumlu')
        return {
          refusal: `Son hakem sonucu "${TGB_REFEREE_LABELS[result].toLocaleLowerCase('tr')}" olduğu için proje kabul edilmiş yazılamaz. Önce olumlu sonucu kaydedin.`,
        };
      return {
        warnings: result
          ? []
          : [
              'Hakem / değerlendirme sonucu kaydedilmemiş; kabul belgesiyle birlikte sonucu da kaydetmeniz önerilir.',
            ],
      };
    }
    case 'uzatma':
      if (!isIsoDate(event.newEndDate))
        return { refusal: 'Süre uzatma için yeni bitiş tarihi girilmelidir.' };
      // The new end must be strictly later; the same day is refused. Without a known current end
      // there is nothing to compare, and any valid date passes.
      if (currentEnd && event.newEndDate <= currentEnd)
        return { refusal: `Yeni bitiş tarihi mevcut bitiş tarihinden (${currentEnd}) sonra olmalıdır.` };
      return { warnings: ref ? [] : ['Uzatma için onay ya da karar numarası girilmedi.'] };
    case 'kapsam_degisikligi':
      // Either one is enough, because this event writes no field of the registration and would
      // otherwise leave no trace of what changed.
      return ref || note
        ? { warnings: [] }
        : { refusal: 'Kapsam değişikliği için belge numarası ya da açıklama girilmelidir.' };
    case 'iptal':
      return note ? { warnings: [] } : { refusal: 'İptal için gerekçe yazılmalıdır.' };
    // These three need nothing beyond the date and stage that applyTgbEvent has already checked.
    case 'basvuru':
    case 'kapanis':
    case 'cikis':
      return { warnings: [] };
  }
}

/** What an event writes into the registration; nothing else writes these fields. */
export function factsOf({ kind, eventDate, ref, refereeResult, newEndDate }: NewTgbEvent) {
  switch (kind) {
    case 'basvuru':
      // The reference key is left out when empty, so handing a project in again without one does
      // not send a null over the earlier reference. The referee result and the acceptance below do
      // pass their reference on even when it is null.
      return { applicationDate: eventDate, ...(ref && { applicationRef: ref }) };
    case 'hakem_sonucu':
      return { refereeResult, refereeDate: eventDate, refereeRef: ref };
    case 'kabul':
      return { acceptanceDate: eventDate, acceptanceRef: ref };
    case 'uzatma':
      // The extension goes into a field of its own; the event does not return a changed original
      // end.
      return { extendedEndDate: newEndDate };
    case 'kapsam_degisikligi':
      return {};
    case 'kapanis':
      return { closeDate: eventDate };
    case 'cikis':
      return { exitDate: eventDate, exitRef: ref };
    case 'iptal':
      return { cancelDate: eventDate };
  }
}
