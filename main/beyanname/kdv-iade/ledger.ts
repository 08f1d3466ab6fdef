/*
 * Sums what account 191 was debited and credited with in a period, for the comparison inside a VAT
 * refund file. A ledger is picked first, and its days must cover the period before its movements
 * are summed; no ledger, unknown days, a gap or no movement ends the run with a reason instead of
 * sums. The same ledger is then read twice more, for VAT that was carried over and for the debits
 * of each paper. The long reads are generators, so the caller decides where they pause.
 */
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { numberOf } from '#shared/belge/muavin/entry.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import type { BookedPaper, MuavinToplami } from '#shared/beyanname/kdv-iade/package.ts';
import type { DonemAraligi } from '#shared/beyanname/kdv-iade/pool.ts';
import type { Steps } from '#shared/data/steps.ts';
import { compareText } from '#shared/text/folding.ts';
import { namedMuavin } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { currentLedger, missingDays, noteLedgers } from '../../db/stores/belge/current-ledger.ts';
import type { LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';
import { ledgerEntriesInSteps, ledgerEntriesOfAmounts } from '../../db/stores/belge/ledger-entries.ts';
import type { Ledger } from '../../db/stores/belge/ledger-parts.ts';
import { muavinAnaHesapToplamlariInSteps } from '../../db/stores/belge/ledger-totals.ts';
import { readLedgerSlice } from '../ledger-movements.ts';

const MUAVIN_YOK =
  'Bu dönem için muavin yok; 191 hesabıyla karşılaştırma yapılmadı. Muhasebe programından yevmiye aktarın ya da muavin yükleyin.';
const lacking = (neden: string): MuavinToplami => ({ durum: 'eksik', neden });

const { indirilecekKdv, devredenKdv } = TURET_HESAPLAR.value;
const ACCOUNTS = [indirilecekKdv];

/** Many move what the month before carried on from 190 to 191: no invoice of the period stands for it. */
function* carriedInto(db: Db, ledger: Ledger, { baslangic, bitis }: DonemAraligi): Steps<number> {
  // The query is bounded by the end of the period alone, so earlier entries come back too and the
  // next line drops them by date.
  const entries = yield* ledgerEntriesInSteps(db, ledger, { accountPrefix: devredenKdv, toDate: bitis });
  const carried = entries.filter(({ txDate, creditMinor }) => creditMinor > 0 && txDate >= baslangic);
  if (!carried.length) return 0;
  const amounts = carried.map(({ creditMinor }) => creditMinor);
  // Found by amount on whichever account, so the filter keeps account 191 with its sub-accounts:
  // 191.01 counts as 191.
  const moved = ledgerEntriesOfAmounts(db, ledger, { from: baslangic, to: bitis, amounts }).filter(
    ({ accountCode }) => anaHesapKodu(accountCode) === indirilecekKdv,
  );
  // A credit of 190 counts only if 191 was debited with the same amount on the same day. With 700
  // credited to 190 and debited to 191 on 1 March, the result is 700; a 190 credit without such a
  // partner adds nothing.
  return carried.reduce(
    (sum, { txDate, creditMinor }) =>
      moved.some((entry) => entry.txDate === txDate && entry.debitMinor === creditMinor)
        ? sum + creditMinor
        : sum,
    0,
  );
}

/** What each paper has debited 191 with. */
function* papersOf(
  db: Db,
  ledger: Ledger,
  { baslangic: from, bitis: to }: DonemAraligi,
): Steps<BookedPaper[]> {
  const papers = new Map<string, BookedPaper>();
  for (const line of yield* readLedgerSlice(db, { ledger, accountPrefix: indirilecekKdv, from, to })) {
    // Credits are left out, or the month-end closing of 191 would show up as a paper.
    if (line.debitMinor <= 0) continue;
    const no = numberOf(line);
    // A line without a paper number gets a key from its own id, so two such lines stay two papers
    // instead of merging under one empty number.
    const key = no ?? `satır ${line.id}`;
    const known = papers.get(key);
    // Several lines of one number add up, as when two rates are booked apart: 60 and 4 give one
    // paper of 64. The day stays that of the line read first.
    papers.set(key, { no, gun: known?.gun ?? line.txDate, minor: (known?.minor ?? 0) + line.debitMinor });
  }
  return [...papers.values()];
}

const labelOf = ({ kaynak, fileName, periodLabel }: LedgerBatchDetail) =>
  kaynak === 'yevmiye' ? `Programdan · ${periodLabel ?? 'dönem'}` : fileName;

function* ledgerOf(db: Db, companyId: string, batchId: string | null, { baslangic, bitis }: DonemAraligi) {
  // A ledger the user chose is taken as it is, even if it doesn't cover the period; muavin191
  // judges that afterwards.
  if (batchId) {
    const { detail, ledger, held } = namedMuavin(db, companyId, batchId);
    return { ledger, held, partiler: [detail] };
  }
  return yield* currentLedger(db, {
    companyId,
    accounts: ACCOUNTS,
    from: baslangic,
    until: bitis,
    currency: 'TRY',
  });
}

/** The period's movements of account 191; a part of the period would pass for all of it. */
export function* muavin191(
  db: Db,
  companyId: string,
  batchId: string | null,
  days: DonemAraligi,
): Steps<MuavinToplami> {
  const found = yield* ledgerOf(db, companyId, batchId, days);
  if (!found) return lacking(MUAVIN_YOK);
  const { ledger, held, partiler } = found;
  // Noted before the checks below, so a ledger that is then turned down has been noted as well.
  noteLedgers(found);
  const kaynak = partiler.map(labelOf).sort(compareText).join(' + ');
  const period = `${days.baslangic} – ${days.bitis}`;
  if (!held)
    return lacking(
      `Seçilen muavin (${kaynak}) yüklemesinin tarih aralığı bilinmediği için ${period} dönemini kapsayıp kapsamadığı doğrulanamadı; karşılaştırma yapılmadı.`,
    );
  // Without this, a ledger that ends on 20 March would be compared with the invoices of the whole
  // month. The first day that lacks books goes into the message.
  const missing = missingDays(held, { from: days.baslangic, to: days.bitis });
  if (missing)
    return lacking(
      `Seçilen muavin (${kaynak}) ${period} dönemini tam kapsamıyor (${missing.from} tarihinden itibaren muavin yok); karşılaştırma yapılmadı. Dönemin tamamını kapsayan muavinleri yükleyin.`,
    );
  const totals = yield* muavinAnaHesapToplamlariInSteps(db, ledger, ACCOUNTS, days);
  if (!totals.length)
    return lacking(
      `Seçilen muavinde (${kaynak}) dönem içinde 191 İndirilecek KDV hesabına ait hareket bulunamadı.`,
    );
  // The debit total still holds what was carried over; that part is told beside it in devirMinor
  // and not taken off here. With 700 carried and 200 bought, borcMinor is 900 and devirMinor 700.
  return {
    durum: 'var',
    kaynak,
    devirMinor: yield* carriedInto(db, ledger, days),
    belgeler: yield* papersOf(db, ledger, days),
    borcMinor: totals.reduce((sum, { borcMinor }) => sum + borcMinor, 0),
    alacakMinor: totals.reduce((sum, { alacakMinor }) => sum + alacakMinor, 0),
    not:
      partiler.length > 1
        ? `${partiler.length} muavin yüklemesi birleştirildi; çakışan tarih aralıkları bir kez sayıldı.`
        : null,
  };
}
