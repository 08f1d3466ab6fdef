// Supports that pay for a part of the investment itself. Which of its two sums takes them off isn't settled here: each
// says what it does.
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { SUPPORT_TYPE_BY_CODE, type SupportType } from '#shared/tesvik/yatirim/yasam/support-types.ts';
import { formatTRY } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { Db } from '../../../db/connection.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type IncentiveSupportRow,
  listIncentiveSupports,
} from '../../../db/stores/tesvik/yatirim/lifecycle.ts';

const PAYING: readonly SupportType[] = ['makine_destegi', 'faiz_destegi'];

/** As far as it is known: what is due, else approved or estimated. Of it only a part may have come so far. */
const amountOf = ({ collectedMinor, ...support }: IncentiveSupportRow): Decimal =>
  fromMinor(
    Math.max(
      collectedMinor ?? 0,
      support.earnedMinor ?? support.approvedMinor ?? support.estimatedMinor ?? 0,
    ),
  );

function payingSupports(db: Db, certificateIds: readonly string[]): IncentiveSupportRow[] {
  return listIncentiveSupports(db, { certificateIds, statuses: ['aktif'] }).filter(
    (support) => PAYING.includes(support.supportType) && amountOf(support).greaterThan(ZERO),
  );
}

export const recordedSupport = (db: Db, certificateId: string): Decimal =>
  topla(payingSupports(db, [certificateId]).map(amountOf));

/** What the contribution ledger says of certificates that have such a support. */
export const supportWarnings = (db: Db, certificates: readonly IncentiveCertificateRow[]): string[] => {
  const numbers = new Map(certificates.map(({ id, certificateNo }) => [id, certificateNo]));
  return payingSupports(db, [...numbers.keys()]).map((support) => {
    const name = SUPPORT_TYPE_BY_CODE.get(support.supportType)?.name ?? 'destek';
    return `${numbers.get(support.certificateId)}: kayıtlı ${formatTRY(amountOf(support))} tutarındaki ${name.toLocaleLowerCase('tr')} burada yatırım tutarından düşülmez; Yatırım Teşviki hesabı düşer ve katkıyı daha düşük bulur. Beyandan önce doğru tutarı mali müşavirinizle belirleyin.`;
  });
};
