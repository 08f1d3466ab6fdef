import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import type { MuavinToplami } from '#shared/beyanname/kdv-iade/package.ts';
import type { DonemAraligi } from '#shared/beyanname/kdv-iade/pool.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { compareText } from '#shared/text/folding.ts';
import { muavinSec } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { guncelMuavinlerAraliktaki } from '../../db/stores/belge/current-ledger.ts';
import type { LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';
import { muavinAnaHesapToplamlariInSteps } from '../../db/stores/belge/ledger-totals.ts';

const MUAVIN_YOK =
  'Bu dönem için muavin yok; 191 hesabıyla karşılaştırma yapılmadı. Muhasebe programından yevmiye aktarın ya da muavin yükleyin.';
const UNDATED_LAST = '9999';

const lacking = (neden: string): MuavinToplami => ({ durum: 'eksik', neden });

function ledgersOf(db: Db, companyId: string, batchId: string | null, { baslangic, bitis }: DonemAraligi) {
  const labelled = (detail: LedgerBatchDetail, fromProgram: string) => ({
    ...detail.batch,
    label: detail.kaynak === 'yevmiye' ? fromProgram : detail.fileName,
  });
  const chosen = batchId ? muavinSec(db, { companyId, batchId }) : undefined;
  if (chosen?.durum === 'var') return [labelled(chosen.muavin.detail, 'Programdan gelen yevmiye')];
  return guncelMuavinlerAraliktaki(db, companyId, baslangic, bitis, [TURET_HESAPLAR.value.indirilecekKdv])
    .filter(({ batch }) => batch.currency === 'TRY')
    .map((detail) => labelled(detail, `Programdan · ${detail.periodLabel ?? 'dönem'}`))
    .sort((a, b) =>
      compareText(`${a.periodStart ?? UNDATED_LAST}${a.id}`, `${b.periodStart ?? UNDATED_LAST}${b.id}`),
    );
}

/** Gives each day of the period to the first ledger that has it, up to the first day that none has. */
function donemKapsami(ledgers: ReturnType<typeof ledgersOf>, days: DonemAraligi) {
  const shares: (DonemAraligi & { batchId: string })[] = [];
  let uncovered = days.baslangic;
  for (const { id, periodStart, periodEnd } of ledgers) {
    if (
      !periodStart ||
      !periodEnd ||
      periodStart > uncovered ||
      periodEnd < uncovered ||
      uncovered > days.bitis
    )
      continue;
    const [bitis = periodEnd] = [periodEnd, days.bitis].sort();
    shares.push({ batchId: id, baslangic: uncovered, bitis });
    uncovered = addDays(bitis, 1);
  }
  return { shares, uncovered };
}

/** The period's movements of account 191; a part of the period would pass for all of it. */
export function* muavin191(
  db: Db,
  companyId: string,
  batchId: string | null,
  days: DonemAraligi,
): Steps<MuavinToplami> {
  const ledgers = ledgersOf(db, companyId, batchId, days);
  if (!ledgers.length) return lacking(MUAVIN_YOK);
  const kaynak = ledgers.map(({ label }) => label).join(' + ');
  const { shares, uncovered } = donemKapsami(ledgers, days);
  const period = `${days.baslangic} – ${days.bitis}`;
  if (uncovered <= days.bitis)
    return lacking(
      ledgers.some(({ periodStart, periodEnd }) => !periodStart || !periodEnd)
        ? `Seçilen muavin (${kaynak}) yüklemesinin tarih aralığı bilinmediği için ${period} dönemini kapsayıp kapsamadığı doğrulanamadı; karşılaştırma yapılmadı.`
        : `Seçilen muavin (${kaynak}) ${period} dönemini tam kapsamıyor (${uncovered} tarihinden itibaren muavin yok); karşılaştırma yapılmadı. Dönemin tamamını kapsayan muavinleri yükleyin.`,
    );
  const totals = [];
  for (const share of shares)
    totals.push(
      ...(yield* muavinAnaHesapToplamlariInSteps(
        db,
        share.batchId,
        [TURET_HESAPLAR.value.indirilecekKdv],
        share,
      )),
    );
  if (!totals.length)
    return lacking(
      `Seçilen muavinde (${kaynak}) dönem içinde 191 İndirilecek KDV hesabına ait hareket bulunamadı.`,
    );
  return {
    durum: 'var',
    kaynak,
    borcMinor: totals.reduce((sum, { borcMinor }) => sum + borcMinor, 0),
    alacakMinor: totals.reduce((sum, { alacakMinor }) => sum + alacakMinor, 0),
    not:
      ledgers.length > 1
        ? `${ledgers.length} muavin yüklemesi birleştirildi; çakışan tarih aralıkları bir kez sayıldı.`
        : null,
  };
}
