// The period's ledger (muavin) is derived from its journal, so nobody has to upload one.

import { setImmediate } from 'node:timers/promises';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import type { Movements } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import { consistencySchema } from '#shared/contracts/belge/yevmiye-denetim.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { mizanToplamlari, mizanToplamlariInSteps } from '../../belge/yevmiye/checks.ts';
import { sumJournalAside } from '../../db/check/sum-journal.ts';
import { type DatabaseHandle, type Db, withTransaction } from '../../db/connection.ts';
import { findById, systemContext } from '../../db/history/save.ts';
import { savepointIcinde } from '../../db/history/savepoint.ts';
import { type RowsAhead, writingAhead } from '../../db/rows-ahead.ts';
import { journalImports } from '../../db/schema/index.ts';
import { forLinesInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import {
  derivedEntryWriter,
  maddelestirYevmiyeMuavini,
  muavinsizYevmiyeKayitlari,
  yevmiyeMuavinAnaToplamlari,
} from '../../db/stores/belge/derived-ledgers.ts';
import type { JournalImportRow } from '../../db/stores/belge/journal-imports.ts';
import { journalLinePages } from '../../db/stores/belge/journal-lines.ts';
import type { WriteContext } from '../../router/context.ts';
import type { BackgroundWork } from '../../runtime/background-work.ts';
import type { LedgerWithSums } from './prepare.ts';

/** In kuruş. */
const TUTARLILIK_TOLERANSI = 1;
/**
 * Caps the accounts named one by one in the warnings; those beyond it are merely counted.
 */
const FARK_LISTE_SINIRI = 10;

/**
 * On 'hata' batchId is null, satir is 0 and uyari says why. With the other two states uyari is
 * null unless the batch holds warnings.
 */
export interface LedgerOutcome {
  durum: 'yazildi' | 'guncel' | 'hata';
  batchId: string | null;
  satir: number;
  uyari: string | null;
}

const failed = (uyari: string): LedgerOutcome => ({ durum: 'hata', batchId: null, satir: 0, uyari });

/** Within the caller's transaction; when it fails, the journal stays. */
export function turetYevmiyeMuavini(
  { db, repo, logger }: Pick<WriteContext, 'db' | 'repo' | 'logger'>,
  journalImportId: string,
  ahead?: LedgerWithSums,
): LedgerOutcome {
  const journal = findById({ db }, journalImports, journalImportId);
  if (!journal) return failed('Yevmiye kaydı bulunamadığı için muavin türetilemedi.');
  // The savepoint hands a failure back as a result instead of throwing it, so the caller can go on
  // with its transaction. With ahead, the entries and their sums were made beforehand and are
  // passed in; without it, the callback sums the new batch by its id, which exists only once the
  // batch is being made.
  const made = savepointIcinde(db, 'muavin_turet', () =>
    maddelestirYevmiyeMuavini(
      repo,
      journal,
      CARI_ANA_HESAPLAR,
      ({ id }) =>
        muavinUyarilari(
          journal,
          ahead ?? {
            ledgerMains: yevmiyeMuavinAnaToplamlari(db, id, journal.id),
            mizan: mizanToplamlari(db, journal.trialBalanceId),
          },
        ),
      ahead?.ledger,
    ),
  );
  if (!made.ok) {
    const log = { gunluk: (line: string) => logger.error(line), baglam: 'Muavin türetme' };
    // The cause is set into a longer sentence that brings its own full stop, so a closing one is
    // cut off here.
    const cause = kullaniciIletisi(made.error, 'ayrıntı günlük dosyasında', log).replace(/\.$/, '');
    return failed(
      `Yevmiye saklandı ancak muavin türetilemedi: ${cause}. Programdan yeniden aktarınca tekrar denenir; Excel muavin yükleme yedek yol olarak açıktır.`,
    );
  }
  const { durum, batch, satir } = made.value;
  // The outcome only points to the warnings; their full text stays with the batch. Anything that
  // doesn't parse to a filled list counts as no warning.
  const warnings = parseJson(batch.warningsJson ?? '');
  const uyari =
    Array.isArray(warnings) && warnings.length
      ? 'Türetilmiş muavinde mizanla tutarlılık uyarısı var; ayrıntı muavin yüklemesinin uyarılarında yazılıdır.'
      : null;
  return { durum, batchId: batch.id, satir, uyari };
}

/**
 * Builds the list in order: what the journal's own check already found, then the main accounts
 * where ledger and trial balance differ, then a count of those past the limit.
 */
function muavinUyarilari(
  journal: JournalImportRow,
  { ledgerMains, mizan: totals }: Pick<LedgerWithSums, 'ledgerMains' | 'mizan'>,
): string[] {
  // A check that doesn't match the schema leaves this undefined, and then no inherited warning is
  // added.
  const check = consistencySchema.safeParse(parseJson(journal.checkJson ?? '')).data;
  const inherited =
    check?.durum === 'fark_var'
      ? 'Yevmiye ile mizan arasında fark var; türetilmiş muavin yevmiyeyle aynı olduğu için aynı farkı taşır.'
      : 'Yevmiye mizanla karşılaştırılamadı; türetilmiş muavin doğrulanamadı.';
  const warnings = check && check.durum !== 'tutarli' ? [inherited, ...check.uyarilar] : [];
  // Without a trial balance there is nothing to compare, so what the journal's check found is all
  // there is to tell.
  if (!journal.trialBalanceId) return warnings;

  // If the totals are missing although a trial balance is named, the map is empty and each ledger
  // account is compared with zero.
  const mizan = totals?.anaToplamlar ?? new Map<string, Movements>();
  const ledger = new Map(ledgerMains.map((sums) => [sums.mainCode, sums]));
  const none: Movements = { debitMinor: 0, creditMinor: 0 };
  const sides = (sums: Movements) =>
    `borç ${formatMoneyMinor(sums.debitMinor)}, alacak ${formatMoneyMinor(sums.creditMinor)}`;
  // Takes the codes of both sides, so that an account found on just one of them is compared with
  // zero. Debit and credit differences are added as absolute values, so they can't cancel out:
  // debit 5 against 7 with equal credits gives 2, which is over the tolerance and listed, while a
  // difference of 1 is let through.
  const differing = [...new Set([...ledger.keys(), ...mizan.keys()])].sort().flatMap((code) => {
    const [ours, theirs] = [ledger.get(code) ?? none, mizan.get(code) ?? none];
    const difference =
      Math.abs(ours.debitMinor - theirs.debitMinor) + Math.abs(ours.creditMinor - theirs.creditMinor);
    return difference > TUTARLILIK_TOLERANSI
      ? `${code} ana hesabında türetilmiş muavin (${sides(ours)}) mizandan (${sides(theirs)}) farklı.`
      : [];
  });
  // With 13 differing accounts, 10 are named and more is 3, told in one closing sentence. With 10
  // or fewer it is zero or negative and that sentence is left out.
  const more = differing.length - FARK_LISTE_SINIRI;
  return [
    ...warnings,
    ...differing.slice(0, FARK_LISTE_SINIRI),
    ...(more > 0
      ? [`Mizanla uyuşmayan ${formatInteger(more)} ana hesap daha var; tamamı Tutarlılık sekmesindedir.`]
      : []),
  ];
}

/** Follows another sentence. */
export function muavinMetni({ durum, satir, uyari }: LedgerOutcome): string {
  if (durum === 'hata') return ` ${uyari ?? 'Muavin türetilemedi.'}`;
  const state = durum === 'yazildi' ? 'Muavin yevmiyeden türetildi' : 'Muavin zaten güncel';
  return ` ${state} (${formatInteger(satir)} satır).${uyari ? ` ${uyari}` : ''}`;
}

/**
 * Maps each account code to its name in the trial balance; without a trial balance the map is
 * empty. Should a code come twice, the later name wins.
 */
function* accountNames(db: Db, trialBalanceId: string | null): Steps<Map<string, string | null>> {
  const names = new Map<string, string | null>();
  if (trialBalanceId)
    yield* forLinesInSteps(db, trialBalanceId, (lines) => {
      for (const { accountCode, accountName } of lines) names.set(accountCode, accountName);
    });
  return names;
}

/**
 * Flattens the pages into single lines and asks for the next page once the lines of the current
 * one are used up.
 */
function* storedLines(db: Db, journalImportId: string) {
  for (const lines of journalLinePages(db, journalImportId)) yield* lines;
}

/** The entries that a stored journal's ledger will have. */
export async function writeLedgerAhead(
  rows: RowsAhead,
  { id: importId, trialBalanceId }: JournalImportRow,
  signal?: AbortSignal,
): Promise<LedgerWithSums> {
  const { db } = rows.handle;
  // The batch's id is chosen before the batch itself is there, because the entries written ahead
  // have to carry it.
  const ids = { importId, batchId: rows.newId() };
  // Each step needs the one before: the writer takes the finished names, and the sums can be taken
  // only when all entries are written.
  const names = await withPauses(accountNames(db, trialBalanceId), setImmediate);
  const write = derivedEntryWriter(db, ids.batchId, names, CARI_ANA_HESAPLAR);
  await rows.write(storedLines(db, importId), write, { signal });
  const { ledger, ledgerMains } = await sumJournalAside(rows.handle, ids, signal);
  const mizan = await withPauses(mizanToplamlariInSteps(db, trialBalanceId), setImmediate);
  return { ledger, ledgerMains, mizan };
}

/**
 * Derives the ledgers that journals lack, such as those of a restored backup, between the window's calls. One that
 * fails leaves nothing and is tried at the next start.
 */
export function missingLedgers(
  handle: DatabaseHandle,
  clock: () => Date,
  logger: WriteContext['logger'],
): Required<BackgroundWork> {
  const { db } = handle;
  let stopping = new AbortController();
  let running: Promise<void> = Promise.resolve();

  async function derive(id: string, signal: AbortSignal): Promise<void> {
    // The list of ids was read earlier, so a journal may be gone by its turn; it is then passed
    // over.
    const journal = findById({ db }, journalImports, id);
    if (!journal) return;
    // The long writing happens before the transaction, which then has little left to do. The rows
    // stay held until they are released below.
    const { rows, ...ahead } = await writingAhead({ handle, logger }, (rows) =>
      writeLedgerAhead(rows, journal, signal),
    );
    try {
      const ctx = { db, repo: systemContext(db, clock().toISOString()), logger };
      withTransaction(handle, () => {
        // A newer journal may have replaced it meanwhile.
        if (muavinsizYevmiyeKayitlari(db).includes(id)) turetYevmiyeMuavini(ctx, id, ahead);
      });
    } finally {
      // Must also run when the transaction throws or finds the journal no longer lacking a ledger;
      // otherwise the rows would stay held.
      rows.release();
    }
  }

  async function deriveAll(ids: readonly string[], signal: AbortSignal): Promise<void> {
    for (const id of ids) {
      // Gives waiting calls a turn before each journal. The signal is looked at afterwards, since
      // a stop may have come during the pause.
      await setImmediate();
      if (signal.aborted) return;
      try {
        await derive(id, signal);
      } catch (error) {
        // An error after an abort is the expected end of a stopped run and isn't logged. Any other
        // is logged, and the loop goes on with the next journal.
        if (!signal.aborted) logger.warn('Eksik muavin türetilemedi.', error);
      }
    }
  }

  return {
    // Awaiting the returned promise waits until the journal in hand has ended, so the caller can
    // tell when the work has come to rest.
    stop() {
      stopping.abort();
      return running;
    },
    resume() {
      // An aborted controller can't be used again, so each resume takes a new one. The run keeps
      // its own signal, so a later resume doesn't bring a stopped run back to life.
      stopping = new AbortController();
      const { signal } = stopping;
      // Chained to the run before, so two never overlap. The list of journals is read when this
      // run's turn comes, and so leaves out those that the earlier one has finished.
      running = running.then(() => deriveAll(muavinsizYevmiyeKayitlari(db), signal));
    },
  };
}
