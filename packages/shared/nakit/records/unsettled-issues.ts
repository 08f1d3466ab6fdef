// What fell out of plans and notices on its day, though it is still to be settled.
import { insureTheSame } from '../../banka/kayit/spans.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import type { EngineCheque, EngineInsurance } from './engine-records.ts';
import { chequeSource, chequeTitle } from './sources.ts';

/** The policies that have ended, as long as none that began since insures the same. */
export const endedPolicyIssues = (
  policies: readonly EngineInsurance[],
  asOf: string,
  /** The collaterals that still stand. */
  collateralIds: ReadonlySet<string | null>,
): Issue[] =>
  policies
    .filter(
      (policy) =>
        policy.endDate < asOf &&
        !policies.some(
          (other) =>
            insureTheSame(policy, other) && other.startDate <= asOf && other.endDate > policy.endDate,
        ),
    )
    .map(({ id, companyId, insurer, policyNo, endDate, linkedCollateralId }) =>
      issue(
        'police_bitti',
        'uyari',
        `${insurer}: ${policyNo} no'lu poliçe ${formatDateTR(endDate)} tarihinde bitti${collateralIds.has(linkedCollateralId) ? '; teminat sigortasız görünüyor' : ''}. Yenilediyseniz bitiş tarihini ya da yeni poliçeyi girin, gerekmiyorsa kaydı arşive alın.`,
        {
          subjectId: id,
          companyId,
          sources: [
            src('kayit', id, `${insurer} · poliçe ${policyNo}`, { table: 'insurances', date: endDate }),
          ],
        },
      ),
    );

/** A received cheque that bounced is in no plan any more, but its amount is owed. */
export const bouncedChequeIssues = (cheques: readonly EngineCheque[]): Issue[] =>
  cheques
    .filter(({ direction, status }) => direction === 'alinan' && status === 'karsiliksiz')
    .map((cheque) =>
      issue(
        'cek_karsiliksiz',
        'uyari',
        `${chequeTitle(cheque)}: ${formatMoneyMinor(cheque.amountMinor, cheque.currency)} karşılıksız çıktı ve alacak sürüyor. Tahsil ettiğinizde ya da ${cheque.isNote ? 'senedi' : 'çeki'} iade ettiğinizde durumunu işleyin.${cheque.owedToHolder ? ' Ciro ettiğiniz için hamiline de borçlusunuz: nakit planı tutarı bugünün ödemesi sayar. Ödeyince ya da gününü kararlaştırınca aynı tutarda bir ödeme kalemi girin; yerine o geçer.' : ''}${cheque.owedToBank ? ' Vadesinden önce banka ödemişti ve bedelini geri alır: hesabınızdan henüz çıkmadıysa aynı tutarda bir ödeme kalemi girin; nakit planı onu kendiliğinden beklemez.' : ''}${cheque.takenBack ? ' Tahsil edildi işlendiği için banka parayı geri almış sayılır. Para hiç gelmediyse kaydı önce portföye alıp yeniden karşılıksız işleyin.' : ''}`,
        { subjectId: cheque.id, companyId: cheque.companyId, sources: [chequeSource(cheque)] },
      ),
    );

/** Nobody says whether the drawer of a bounced cheque paid the company or the holder to whom it had passed the cheque on. */
export const paidToHolderIssues = (cheques: readonly EngineCheque[]): Issue[] =>
  cheques
    .filter(({ collectedByHolder }) => collectedByHolder)
    .map((cheque) =>
      issue(
        'cek_karsiliksiz',
        'uyari',
        `${chequeTitle(cheque)}: ciro edilip karşılıksız çıktıktan sonra tahsil edildi işlendi. ${formatMoneyMinor(cheque.amountMinor, cheque.currency)} hamiline ödenmiş sayıldı; bakiyeye eklenmedi, hamiline borcunuz da plandan çıktı. Parayı siz aldıysanız hamiline borcunuz sürüyor: aynı tutarda bir ödeme kalemi girin.`,
        { subjectId: cheque.id, companyId: cheque.companyId, sources: [chequeSource(cheque)] },
      ),
    );
