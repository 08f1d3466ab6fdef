/*
 * Checks whether a provision for severance pay was made, judging by the balance of its accounts
 * and by signs that the company has staff. A provision is looked for first and settles the matter
 * whatever its size. Without one, used personnel accounts make it missing, and their absence
 * leaves the question open.
 */
import {
  creditSum,
  debitSum,
  groupFigure,
  isPositive,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import { formatTRY } from '#shared/text/display.ts';
import { CLOSING_CHECK_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';
import { withInterim } from '../texts.ts';

const accounts = CLOSING_CHECK_ACCOUNTS.value;
const item = itemOf('KIDEM');

export function severanceItem({ lines }: ChecklistInput, interim: boolean): ChecklistItem {
  const provision = creditSum(lines, accounts.severanceProvision);
  // Gives only the sources for the unknown amount. Whether there is staff is decided by wasUsed,
  // not by this sum.
  const personnel = debitSum(lines, accounts.personnel);
  // Stays the evidence in all three answers, even when no provision was found.
  const evidence = groupFigure(provision);
  if (isPositive(provision))
    return item('yapilmis', {
      message: `Kıdem tazminatı karşılığı ${formatTRY(provision.value)} ayrılmış.`,
      recommendation: 'Karşılığı personel listesi, kıdem süreleri ve tavanla yeniden hesaplayıp güncelleyin.',
      evidence,
      impact: { label: 'Ayrılan karşılık (372 / 472)', figure: evidence },
    });
  // Wages that were paid in full leave no balance.
  if (wasUsed(lines, accounts.personnel))
    return item('yapilmamis', {
      message: withInterim(
        'Personel hesapları (335, 361 veya 7/B ücret giderleri) hareketli olduğu hâlde kıdem tazminatı karşılığı (372 / 472) yok.',
        interim,
      ),
      recommendation:
        'Karşılığı Risk ve Uyum > Bordro ve SGK > Kıdem ve İhbar ekranıyla personel bazında hesaplayın; vergi matrahını etkilemez (KKEG), finansal raporlama çerçevesine göre kaydedin.',
      evidence,
      impact: {
        label: 'Ayrılmayan karşılık (yükümlülük eksik görünür)',
        figure: unknownAmount(
          'Kıdem karşılığı personelin giriş tarihi ve ücretiyle hesaplanır; mizanda bu bilgi yoktur.',
          personnel.sources,
          'personel kıdem bilgisi',
        ),
      },
    });
  // Not 'uygulanmaz', since a trial balance without personnel accounts doesn't prove that nobody
  // is employed.
  return item('belirlenemedi', {
    message:
      'Mizanda personel göstergesi (335, 361, 791, 792) bulunamadığı için karşılık gereği belirlenemedi.',
    recommendation: 'Personel çalıştırılıyorsa kıdem tazminatı karşılığını değerlendirin.',
    evidence,
  });
}
