/*
 * Turns the NACE fields of a company card into what a screen shows. naceSourceView gathers the
 * labels, the division name, a one-line account of the code's origin and the warnings. The
 * warnings come from two separate checks, one on how well the code is vouched for and one on its
 * edition, so there can be none, one or two.
 */
import { formatDate } from '../../text/dates.ts';
import {
  isApprovedNace,
  NACE_EDITION_LABELS,
  NACE_EDITION_UNKNOWN_LABEL,
  NACE_SOURCE_LABELS,
  type NaceEdition,
  type NaceOnCard,
  type NaceSource,
} from './nace.ts';
import { naceNameOf } from './nace-rev2.ts';
import { mapUs97ToNace } from './us97-mapping.ts';

interface NaceProvenance {
  source: NaceSource | null;
  confirmedAt: string | null;
  confirmedByName: string | null;
  edition: NaceEdition | null;
}

/** "Ayşe Nur Yılmaz" as "A. N. Yılmaz". */
function shortName(name: string): string {
  const words = name.trim().split(/\s+/);
  // Only the last word stays whole, so a name of one word comes back unabbreviated.
  return words.map((word, index) => (index < words.length - 1 ? `${word.charAt(0)}.` : word)).join(' ');
}

/** One line that tells where the code comes from and who vouches for it. */
export function naceSourceText({ source, confirmedAt, confirmedByName, edition }: NaceProvenance): string {
  // Without a source, a confirmation or an edition goes unmentioned even if it is set.
  if (!source) return 'NACE kaynağı: elle girilmiş (belgeyle veya programla doğrulanmamış).';
  // Absent parts are null or false and fall out in the filter below, so no separator is left
  // dangling.
  const parts = [
    `NACE kaynağı: ${NACE_SOURCE_LABELS[source]}`,
    confirmedAt && formatDate(confirmedAt),
    confirmedByName && shortName(confirmedByName),
    edition && NACE_EDITION_LABELS[edition],
    !confirmedAt && 'onaylanmamış',
  ];
  return `${parts.filter(Boolean).join(' · ')}.`;
}

export interface NaceSourceView {
  code: string | null;
  divisionName: string | null;
  source: NaceSource | null;
  sourceLabel: string;
  sourceDetail: string | null;
  classification: NaceEdition | null;
  classificationLabel: string;
  confirmedAt: string | null;
  confirmedByName: string | null;
  approved: boolean;
  text: string;
  warnings: string[];
}

/**
 * Tells only the most basic gap: a missing code hides a missing source, which in turn hides a
 * missing confirmation.
 */
function trustWarning({ naceCode, naceSource, naceConfirmedAt }: NaceOnCard): string | null {
  if (!naceCode)
    return 'Şirket kartında NACE kodu yok; sektör kıyası ve teşvik uygunluğu için kodu girin ya da vergi levhasından alın.';
  if (!naceSource)
    return 'NACE kodu elle girilmiş; vergi levhası, muhasebe programı ya da beyannameyle doğrulanmadığı için yatırım teşviki ve KOSGEB uygunluğunda "NACE doğrulanmalı" denir.';
  return naceConfirmedAt
    ? null
    : 'NACE kodunun kaynağı belli ama kullanıcı onayı yok; onaylanana kadar otomatik uygunluk verilmez.';
}

function editionWarning({ naceCode, naceSource, naceClassification }: NaceOnCard): string | null {
  if (!naceCode) return null;
  // A US-97 code is told of by the mapping's own message, whether or not the card names a source.
  if (naceClassification === 'us97') return mapUs97ToNace(naceCode).message;
  // A typed code without an edition gets no second warning, as trustWarning already speaks of its
  // missing source.
  return naceSource && !naceClassification
    ? 'Kodun sınıflama sürümü (NACE Rev.2, Rev.2.1 ya da US-97) belirtilmemiş; sürümü belgeden doğrulayıp kaydı yeniden onaylayın.'
    : null;
}

/** What a screen says of the code on a card. */
export function naceSourceView(
  card: NaceOnCard & { naceSourceDetail: string | null },
  confirmedByName: string | null,
): NaceSourceView {
  // A US-97 code gets no division name below, because its first two digits would be looked up in
  // the Rev. 2 list.
  const { naceCode, naceSource, naceClassification, naceConfirmedAt } = card;
  return {
    code: naceCode,
    divisionName: naceCode && naceClassification !== 'us97' ? naceNameOf(naceCode) : null,
    source: naceSource,
    sourceLabel: naceSource ? NACE_SOURCE_LABELS[naceSource] : 'elle',
    sourceDetail: card.naceSourceDetail,
    classification: naceClassification,
    classificationLabel: naceClassification
      ? NACE_EDITION_LABELS[naceClassification]
      : NACE_EDITION_UNKNOWN_LABEL,
    confirmedAt: naceConfirmedAt,
    confirmedByName,
    approved: isApprovedNace(card),
    text: naceSourceText({
      source: naceSource,
      confirmedAt: naceConfirmedAt,
      confirmedByName,
      edition: naceClassification,
    }),
    warnings: [trustWarning(card), editionWarning(card)].filter((warning) => warning !== null),
  };
}
