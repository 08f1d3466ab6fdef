// The period's ledger (muavin) is derived from its journal, so nobody has to upload one.

import { setImmediate } from 'node:timers/promises';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import type { Movements } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import { consistencySchema } from '#shared/contracts/belge/yevmiye-denetim.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { mizanToplamlari } from '../../belge/yevmiye/checks.ts';
import { type DatabaseHandle, withTransaction } from '../../db/connection.ts';
import { findById, systemContext } from '../../db/history/save.ts';
import { savepointIcinde } from '../../db/history/savepoint.ts';
import { journalImports } from '../../db/schema/index.ts';
import {
  maddelestirYevmiyeMuavini,
  muavinsizYevmiyeKayitlari,
  yevmiyeMuavinAnaToplamlari,
} from '../../db/stores/belge/derived-ledgers.ts';
import type { JournalImportRow } from '../../db/stores/belge/journal-imports.ts';
import type { WriteContext } from '../../router/context.ts';
import type { BackgroundWork } from '../../runtime/background-work.ts';
import type { JournalAhead } from './prepare.ts';

/** In kuruş. */
const TUTARLILIK_TOLERANSI = 1;
const FARK_LISTE_SINIRI = 10;

export interface LedgerOutcome {
  durum: 'yazildi' | 'guncel' | 'hata';
  batchId: string | null;
  satir: number;
  uyari: string | null;
}

const failed = (uyari: string): LedgerOutcome => ({ durum: 'hata', batchId: null, satir: 0, uyari });

/** Entries that stand already, with the trial balance that came with them. */
type SummedLedger = Pick<JournalAhead, 'ledger' | 'ledgerMains' | 'mizan'>;

/** Within the caller's transaction; when it fails, the journal stays. */
export function turetYevmiyeMuavini(
  { db, repo, logger }: Pick<WriteContext, 'db' | 'repo' | 'logger'>,
  journalImportId: string,
  ahead?: SummedLedger,
): LedgerOutcome {
  const journal = findById({ db }, journalImports, journalImportId);
  if (!journal) return failed('Yevmiye kaydı bulunamadığı için muavin türetilemedi.');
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
    const cause = kullaniciIletisi(made.error, 'ayrıntı günlük dosyasında', log).replace(/\.$/, '');
    return failed(
      `Yevmiye saklandı ancak muavin türetilemedi: ${cause}. Programdan yeniden aktarınca tekrar denenir; Excel muavin yükleme yedek yol olarak açıktır.`,
    );
  }
  const { durum, batch, satir } = made.value;
  const warnings = parseJson(batch.warningsJson ?? '');
  const uyari =
    Array.isArray(warnings) && warnings.length
      ? 'Türetilmiş muavinde mizanla tutarlılık uyarısı var; ayrıntı muavin yüklemesinin uyarılarında yazılıdır.'
      : null;
  return { durum, batchId: batch.id, satir, uyari };
}

function muavinUyarilari(
  journal: JournalImportRow,
  { ledgerMains, mizan: totals }: Pick<SummedLedger, 'ledgerMains' | 'mizan'>,
): string[] {
  const check = consistencySchema.safeParse(parseJson(journal.checkJson ?? '')).data;
  const inherited =
    check?.durum === 'fark_var'
      ? 'Yevmiye ile mizan arasında fark var; türetilmiş muavin yevmiyeyle aynı olduğu için aynı farkı taşır.'
      : 'Yevmiye mizanla karşılaştırılamadı; türetilmiş muavin doğrulanamadı.';
  const warnings = check && check.durum !== 'tutarli' ? [inherited, ...check.uyarilar] : [];
  if (!journal.trialBalanceId) return warnings;

  const mizan = totals?.anaToplamlar ?? new Map<string, Movements>();
  const ledger = new Map(ledgerMains.map((sums) => [sums.mainCode, sums]));
  const none: Movements = { debitMinor: 0, creditMinor: 0 };
  const sides = (sums: Movements) =>
    `borç ${formatMoneyMinor(sums.debitMinor)}, alacak ${formatMoneyMinor(sums.creditMinor)}`;
  const differing = [...new Set([...ledger.keys(), ...mizan.keys()])].sort().flatMap((code) => {
    const [ours, theirs] = [ledger.get(code) ?? none, mizan.get(code) ?? none];
    const difference =
      Math.abs(ours.debitMinor - theirs.debitMinor) + Math.abs(ours.creditMinor - theirs.creditMinor);
    return difference > TUTARLILIK_TOLERANSI
      ? `${code} ana hesabında türetilmiş muavin (${sides(ours)}) mizandan (${sides(theirs)}) farklı.`
      : [];
  });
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
 * Derives the ledgers that journals lack, such as those of a restored backup, one at a time between the window's calls.
 * One that fails leaves nothing and is tried at the next start.
 */
export function missingLedgers(
  handle: DatabaseHandle,
  clock: () => Date,
  logger: WriteContext['logger'],
): Required<BackgroundWork> {
  const { db } = handle;
  let stopped = false;
  let running: Promise<void> = Promise.resolve();
  async function derive(ids: readonly string[]): Promise<void> {
    for (const id of ids) {
      await setImmediate();
      if (stopped) return;
      const ctx = { db, repo: systemContext(db, clock().toISOString()), logger };
      try {
        withTransaction(handle, () => turetYevmiyeMuavini(ctx, id));
      } catch (error) {
        logger.warn('Eksik muavin türetilemedi.', error);
      }
    }
  }
  return {
    stop() {
      stopped = true;
      return running;
    },
    resume() {
      stopped = false;
      running = running.then(() => derive(muavinsizYevmiyeKayitlari(db)));
    },
  };
}
