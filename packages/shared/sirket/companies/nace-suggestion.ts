import {
  isApprovedNace,
  isLowerPriorityNaceSource,
  NACE_EDITION_LABELS,
  NACE_EDITION_UNKNOWN_LABEL,
  NACE_SOURCE_LABELS,
  type NaceEdition,
  type NaceOnCard,
  type NaceSource,
} from './nace.ts';
import { naceNameOf } from './nace-rev2.ts';
import { mapUs97ToNace, type Us97Mapping } from './us97-mapping.ts';

export type NaceConfidence = 'yuksek' | 'orta' | 'dusuk';

export const CONFIDENCE_LABELS: Readonly<Record<NaceConfidence, string>> = {
  yuksek: 'Yüksek güven',
  orta: 'Orta güven',
  dusuk: 'Düşük güven',
};

/** What was read from a document. */
interface Reading {
  activityCode: string | null;
  /** false: the tax number's check digits don't hold. */
  checkDigitValid: boolean;
  edition: NaceEdition | null;
}

interface ReadingCircumstances {
  ocrUsed: boolean;
  /** The document carries the company's own tax number. */
  vknMatches: boolean;
  source: NaceSource;
}

export function readingConfidence(
  { activityCode, checkDigitValid, edition }: Reading,
  { ocrUsed, vknMatches, source }: ReadingCircumstances,
): NaceConfidence {
  const digits = (activityCode ?? '').replace(/\D/g, '').length;
  // Five digits are a US-97 code or a NACE code that lost one.
  if (ocrUsed || digits === 5 || !checkDigitValid || edition === 'us97') return 'dusuk';
  return source === 'vergi_levhasi' && vknMatches && digits === 6 ? 'yuksek' : 'orta';
}

/** Why a source should not replace the code that somebody confirmed from a stronger one. */
export function priorityConflictOf(card: NaceOnCard, proposed: NaceSource): string | null {
  const { naceCode, naceSource } = card;
  if (!naceSource || !isApprovedNace(card) || !isLowerPriorityNaceSource(proposed, naceSource)) return null;
  return `Şirket kartında ${NACE_SOURCE_LABELS[naceSource]} ile onaylı ${naceCode} kodu var; "${NACE_SOURCE_LABELS[proposed]}" daha düşük öncelikli bir kaynak olduğu için kartı değiştirmek istiyorsanız bunu ayrıca onaylamanız gerekir.`;
}

interface SuggestedCode {
  code: string;
  /** The activity as the document names it. */
  name: string | null;
  /** The text that showed the code. */
  evidence: string | null;
  source: NaceSource;
  /** The file with its reading date, or the program and its database. */
  detail: string;
  classification: NaceEdition | null;
  confidence: NaceConfidence;
  warnings: readonly string[];
  fileId: string | null;
  company?: NaceOnCard;
}

/** A code found in a document or program, as the user is asked about it; nothing is written yet. */
export interface NaceSuggestion extends Omit<SuggestedCode, 'company'> {
  divisionName: string | null;
  sourceLabel: string;
  classificationLabel: string;
  confidenceLabel: string;
  mapping: Pick<Us97Mapping, 'status' | 'message'> | null;
  priorityConflict: string | null;
}

export function buildNaceSuggestion({ company, ...found }: SuggestedCode): NaceSuggestion {
  const { code, source, classification, confidence } = found;
  const mapping = classification === 'us97' ? mapUs97ToNace(code) : null;
  const divisionName = mapping ? null : naceNameOf(code);
  const doubt =
    mapping?.message ??
    (divisionName
      ? null
      : 'Kodun bölümü NACE Rev.2 bölüm listesinde bulunamadı; kodu belgeden kontrol edin.');
  return {
    ...found,
    warnings: doubt ? [...found.warnings, doubt] : found.warnings,
    divisionName,
    sourceLabel: NACE_SOURCE_LABELS[source],
    classificationLabel: classification ? NACE_EDITION_LABELS[classification] : NACE_EDITION_UNKNOWN_LABEL,
    confidenceLabel: CONFIDENCE_LABELS[confidence],
    mapping: mapping && { status: mapping.status, message: mapping.message },
    priorityConflict: company ? priorityConflictOf(company, source) : null,
  };
}
