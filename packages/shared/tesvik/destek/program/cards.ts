// What the card of a support programme says of its calls, its benefit and its sources.
import { foldText } from '../../../text/folding.ts';
import { BENEFIT_KIND_BY_CODE } from '../benefit-kinds.ts';
import { type ProgramStatus, splitCodes } from '../catalogue.ts';
import type { BenefitKind, VerificationState } from '../support-records.ts';
import { type CallDates, callStatusOn, ended, opened } from './card-state.ts';

export const INSTITUTION_GROUPS = ['TUBITAK', 'KOSGEB'] as const;
export type InstitutionGroup = (typeof INSTITUTION_GROUPS)[number];
export const INSTITUTION_GROUP_LABELS: Readonly<Record<InstitutionGroup, string>> = {
  TUBITAK: 'TÜBİTAK / TEYDEB',
  KOSGEB: 'KOSGEB',
};

/** By the name of the institution, however it is spelt. */
export function institutionGroupOf({ institution }: { institution: string }): InstitutionGroup | null {
  // Both sides are folded, as a name folded on one side only might not match. TÜBİTAK is tested
  // first and wins if a name holds both; any other institution gives null.
  const name = foldText(institution);
  if (name.includes(foldText('TÜBİTAK')) || name.includes(foldText('TEYDEB'))) return 'TUBITAK';
  return name.includes(foldText('KOSGEB')) ? 'KOSGEB' : null;
}

/** Who may apply under one version or several: each once, as it was first written. */
export function applicantTypesOf(...versions: readonly { beneficiaryTypes: string | null }[]): string[] {
  // Keyed by the folded label, with the first spelling as the value. A map keeps insertion order,
  // so the labels come out in the order of the versions passed.
  const labels = new Map<string, string>();
  for (const label of versions.flatMap(({ beneficiaryTypes }) => splitCodes(beneficiaryTypes)))
    if (!labels.has(foldText(label))) labels.set(foldText(label), label);
  return [...labels.values()];
}

export const hasApplicantType = (types: readonly string[], wanted: string): boolean =>
  types.some((type) => foldText(type) === foldText(wanted));

/** The call that counts: an open one first, else the one that opens last. One past its end is open by its status only. */
export function latestCall<Call extends CallDates & { status: 'aktif' | 'arsiv' }>(
  calls: readonly Call[],
  today: string,
): Call | null {
  const active = calls.filter(({ status }) => status === 'aktif');
  // The end is checked here because `callStatusOn` looks at the opening day only and would still
  // report an expired call as open.
  const open = active.filter((call) => callStatusOn(call, today) === 'acik' && !ended(call, today));
  // Among these, a call that has already opened goes before one entered as open with a later first
  // day; otherwise the order of the list decides.
  const current = open.find((call) => opened(call, today)) ?? open[0];
  if (current) return current;
  // A call that was announced without its day is still to come.
  const opening = ({ opensOn, callStatus }: Call) => opensOn ?? (callStatus === 'yaklasan' ? '9999' : '');
  // Compares opening days as text: '9999' sorts after any ordinary date and the empty string
  // before it. So an announced call without a day beats one that opened on 2025-03-01. On a tie
  // the earlier in the list stays, and without active calls the result is null.
  return active.reduce<Call | null>(
    (latest, call) => (latest && opening(latest) >= opening(call) ? latest : call),
    null,
  );
}

/** What a programme gives as a whole; none when it can't be said in one word. */
export function benefitKindOfTerms(terms: readonly { supportKind: string }[]): BenefitKind | null {
  // The order of the tests below matters, since the first match decides for a mix. Capital wins
  // over everything. Repayable and non-repayable support together give null, while interest
  // support beside a grant falls through to `hibe`. No terms, or only unknown kinds, give null as
  // well.
  const kinds = new Set(terms.map(({ supportKind }) => supportKind));
  if (kinds.has('sermaye_yatirimi')) return 'sermaye_yatirimi';
  if (kinds.has('geri_odemeli')) return kinds.has('geri_odemesiz') ? null : 'geri_odemeli_destek';
  if (kinds.has('faiz_kar_payi') && !kinds.has('geri_odemesiz')) return 'faiz_kar_payi_destegi';
  return kinds.has('geri_odemesiz') || kinds.has('performans') ? 'hibe' : null;
}

export const benefitNatureOf = (terms: readonly { supportKind: string }[]): string | null => {
  const kind = benefitKindOfTerms(terms);
  return kind && BENEFIT_KIND_BY_CODE[kind].label;
};

export const SOURCE_STATES = ['kaynak_dogrulandi', 'kaynak_dogrulanamadi'] as const;
export type SourceState = (typeof SOURCE_STATES)[number];
export const SOURCE_STATE_LABELS: Readonly<Record<SourceState, string>> = {
  kaynak_dogrulandi: 'Kaynak doğrulandı',
  kaynak_dogrulanamadi: 'Kaynak doğrulanamadı',
};

/**
 * Both conditions must hold: a version marked as verified still counts as doubtful while one of
 * its sources is missing.
 */
export const cardSourceState = (
  verification: VerificationState,
  missingSources: readonly string[],
): SourceState =>
  verification === 'dogrulandi' && !missingSources.length ? 'kaynak_dogrulandi' : 'kaynak_dogrulanamadi';

/** Why a support element's term can't feed a calculation; none when it can. */
export function unusable(term: { verified: boolean } | null | undefined): string | null {
  if (!term) return 'Bu destek unsuru için katalogda kaynaklı koşul yok; hesaplanamıyor.';
  return term.verified ? null : 'Bu destek unsurunun koşulları katalogda doğrulanmamış; hesaplanamıyor.';
}

/**
 * The least that the texts below need of a card. Openness and source state arrive already judged
 * and aren't worked out again here.
 */
export interface JudgedCard {
  program: { programStatus: ProgramStatus };
  state: { openForApplication: boolean };
  versions: readonly {
    version: { versionLabel: string; missingSources: readonly string[] };
    sourceState: SourceState;
  }[];
}

const unsourced = ({ versions }: JudgedCard) =>
  versions.filter(({ sourceState }) => sourceState === 'kaynak_dogrulanamadi');

/**
 * Looks at the programme's standing only; one in force that merely lacks an open call isn't meant.
 */
const takesNoApplicants = ({ program }: JudgedCard) => program.programStatus !== 'yururlukte';

/**
 * The warnings can add up: a closed programme without versions gets two, and each version with a
 * doubtful source adds its own.
 */
export const cardWarnings = (card: JudgedCard): string[] => [
  ...(takesNoApplicants(card)
    ? [
        'Bu program yeni başvuruya açık gösterilmez; eski sözleşmelerin rapor, ödeme ve geri ödeme işlemleri sürer.',
      ]
    : []),
  ...(card.versions.length ? [] : ['Programın sürüm kaydı yok; kaynak ve koşul gösterilemiyor.']),
  ...unsourced(card).map(
    ({ version }) =>
      `"${version.versionLabel}" sürümünün kaynağı doğrulanamadı: ${version.missingSources.join(', ')}. Tarih ve oran kullanılmaz.`,
  ),
];

export function summarizeCards(cards: readonly JudgedCard[]): { headline: string; attention: string[] } {
  if (!cards.length)
    return {
      headline:
        "Program kartı yok. Yerleşik kartlar yüklenmediyse Destek Kataloğu'ndan program ve sürüm ekleyebilirsiniz.",
      attention: [],
    };
  // Open and closed needn't add up to the total, as a programme in force without an open call is
  // in neither. Of 10 cards with 3 open and 2 closed, 5 appear in the total only.
  const open = cards.filter(({ state }) => state.openForApplication).length;
  const closed = cards.filter(takesNoApplicants).length;
  // Counts cards, not versions: a card with three doubtful versions adds one.
  const doubtful = cards.filter((card) => unsourced(card).length).length;
  return {
    headline: `${cards.length} program kartı: ${open} tanesinin kaynaktaki çağrısı şu an açık görünüyor, ${closed} tanesi yeni başvuruya kapalı ya da kaldırılmış. Katalogda olmak açık çağrı demek değildir; başvurmadan önce resmî duyuruyu kontrol edin.`,
    attention: [
      ...(doubtful
        ? [`${doubtful} kartın kaynağı doğrulanamadı; bu kartlarda tarih ve oran kullanılmaz.`]
        : []),
      ...(closed
        ? [`${closed} kart yeni başvuruya açık değil; bağlı eski sözleşmelerin işlemleri sürer.`]
        : []),
    ],
  };
}
