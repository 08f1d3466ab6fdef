// A certificate's spendings and its evaluation, from the stored rows.
import { D } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import {
  type CertificateEvaluation,
  type CertificateEvaluationInput,
  evaluateCertificate,
  type PastUse,
} from '#shared/tesvik/yatirim/belge/evaluate.ts';
import {
  effectiveTags,
  MAX_LISTED_SOURCES,
  type SpendingRecord,
} from '#shared/tesvik/yatirim/belge/spendings.ts';
import { SPENDING_TAGS, type SpendingTag } from '#shared/tesvik/yatirim/records.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { CertificateLife } from '#shared/vergi/tesvik/certificate-life.ts';
import type { Db } from '../../db/connection.ts';
import type { IncentiveCertificateRow } from '../../db/stores/tesvik/yatirim/certificates.ts';
import type { ContributionUseRow } from '../../db/stores/tesvik/yatirim/contribution.ts';
import {
  groupedSpendings,
  type IncentiveSpendingRow,
  type repeatedSpendings,
} from '../../db/stores/tesvik/yatirim/spendings.ts';
import { countedDaysOf } from './lives.ts';

/**
 * Walks the known tags instead of the stored text, so the result has a fixed order and no repeats,
 * and a stored word that isn't a known tag is dropped. Empty text gives an empty list.
 */
export const storedTagsOf = ({ tags }: Pick<IncentiveSpendingRow, 'tags'>): SpendingTag[] => {
  const stored = tags.split(',');
  return SPENDING_TAGS.filter((tag) => stored.includes(tag));
};

/**
 * These three texts are joined into a spending's doubt; each says what to correct so that it goes
 * away.
 */
const MAY_BE_BEFORE_APPLICATION =
  'Belgenin müracaat tarihi yazılmamış; ondan önceki harcama hiçbir desteğe esas alınmaz. Tarihi belgeye yazın.';
const MAY_BE_TWICE =
  'Birbirinin aynı görünen harcamalar var; iki kez yazıldıysa birini arşive alın, ayrı harcamalarsa açıklamalarını ayırın.';
const MAY_BE_LAND =
  'Vergi indirimine esas harcamaların içinde arsa ya da arazi görünüyor; bedeli sabit yatırıma girmez ve katkı doğurmaz. Harcamanın vergi indirimi işaretini kaldırın; arsa bedeli değilse açıklamasını düzeltin.';

/** The application is older than the certificate, so what was spent since the issue counts in any case. */
const mayBeBeforeApplication = (spentOn: string, { appliedOn, issuedOn }: CertificateLife) =>
  !appliedOn && (!issuedOn || spentOn < issuedOn);

/**
 * Only the lives are required. A caller that leaves out the repeats or the land simply gets no
 * doubts of that kind.
 */
interface SpendingFacts {
  lives: ReadonlyMap<string, CertificateLife>;
  until?: string | undefined;
  repeated?: ReturnType<typeof repeatedSpendings>;
  /** Certificates under which land seems to be counted. */
  land?: ReadonlySet<string>;
}

/** Gives each certificate's active spendings as its calculations take them, up to a day where one is given. */
export function spendingRecordsOf(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  { lives, until, repeated, land }: SpendingFacts,
): (certificate: IncentiveCertificateRow) => SpendingRecord[] {
  // The rows of all the certificates are read once, up front, and the returned function only picks
  // from them. Call this once per list, not once per certificate.
  const ids = certificates.map(({ id }) => id);
  const rows = Map.groupBy(
    groupedSpendings(db, ids, MAX_LISTED_SOURCES, {
      days: countedDaysOf(lives),
      until,
    }),
    ({ certificateId }) => certificateId,
  );
  // A certificate without rows, or one that wasn't in the list, gets an empty array.
  return (certificate) =>
    (rows.get(certificate.id) ?? []).map(({ id, spentOn, amountMinor, description, tags, count }) => {
      // The stored tags are kept beside the counted ones, because comparing the two shows whether
      // the tax basis was lost.
      const stored = storedTagsOf({ tags });
      const life = lives.get(certificate.id);
      // Where no life is known, nothing can be ruled out by date and the stored tags stand.
      const counted = life ? effectiveTags(spentOn, stored, life) : stored;
      // Each entry is either a text or a falsy value, and the falsy ones are filtered out before
      // joining.
      const doubts = [
        life && mayBeBeforeApplication(spentOn, life) && MAY_BE_BEFORE_APPLICATION,
        repeated?.get(certificate.id)?.inTaxBasis && MAY_BE_TWICE,
        land?.has(certificate.id) && MAY_BE_LAND,
      ];
      // A doubt is given only while some tag still counts. A spending stored with 'vergi' whose
      // counted tags come out empty has lostTaxBasis true and doubt null: it is already left out,
      // so there is nothing to question. With several doubts the texts are joined by a space.
      return {
        id,
        spentOn,
        amount: fromMinor(amountMinor),
        description,
        tags: counted,
        lostTaxBasis: stored.includes('vergi') && !counted.includes('vergi'),
        doubt: counted.length ? doubts.filter(Boolean).join(' ') || null : null,
        count,
      };
    });
}

/** The uses may be of any status: only active ones count. */
export const evaluateCertificateRow = (
  row: IncentiveCertificateRow,
  spendings: readonly SpendingRecord[],
  uses: readonly ContributionUseRow[],
  asOf: string,
  {
    laterTaxBasis,
    extra,
    past,
    notBegun,
    repeated,
  }: Pick<CertificateEvaluationInput, 'laterTaxBasis' | 'extra' | 'notBegun' | 'repeated'> & {
    /**
     * Handed on unchanged like the picked fields beside it, and undefined when the caller gives no
     * options.
     */
    past?: PastUse;
  } = {},
): CertificateEvaluation =>
  evaluateCertificate({
    id: row.id,
    certificateNo: row.certificateNo,
    startDate: row.startDate,
    endDate: row.endDate,
    status: row.status,
    investment: fromMinor(row.investmentMinor),
    contributionRate: D(row.contributionRate),
    discountRate: D(row.discountRate),
    carriedUse: fromMinor(row.usedContributionMinor),
    ledgerUse: topla(
      uses
        .filter(({ status }) => status === 'aktif')
        .map(({ usedContributionMinor }) => fromMinor(usedContributionMinor)),
    ),
    spendings,
    laterTaxBasis,
    extra,
    past,
    notBegun,
    repeated,
    asOf,
  });
