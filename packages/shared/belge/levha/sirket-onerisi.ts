/*
 * Works out what the text of one tax document would propose for one company's card. The text is
 * parsed, its numbers are compared with the card's, and the activity code becomes a suggestion
 * with a confidence, warnings and a possible priority conflict. A file that failed or has no code
 * still gives a full result, with the reason in place of the suggestion. The last year of a plate
 * travels inside the suggestion's detail text and is read back from the card when a later plate is
 * evaluated.
 */
import { isApprovedNace, type NaceOnCard, type NaceSource } from '../../sirket/companies/nace.ts';
import {
  buildNaceSuggestion,
  type NaceSuggestion,
  readingConfidence,
} from '../../sirket/companies/nace-suggestion.ts';
import { formatDate } from '../../text/dates.ts';
import { parseFaaliyetBelgesi, type VergiBelgesi } from '../vergi/oku.ts';
import type { VergiBelgesiTuru } from '../vergi/satirlar.ts';

export const FAALIYET_BELGE_TURU_ETIKETLERI: Readonly<Record<VergiBelgesiTuru, string>> = {
  vergi_levhasi: 'Vergi levhası',
  mukellefiyet_durum: 'Mükellefiyet durum belgesi',
  faaliyet_belgesi: 'Faaliyet belgesi',
  kurumlar_vergisi_beyannamesi: 'Kurumlar vergisi beyannamesi',
  gelir_vergisi_beyannamesi: 'Gelir vergisi beyannamesi',
  bilinmiyor: 'Türü tanınmayan belge',
};

/** A plate file turned into text. */
export interface OkunanLevha {
  fileName: string;
  /** Empty when the file could not be read. */
  text: string;
  ocrUsed: boolean;
  /** How the text was obtained. */
  notes: readonly string[];
  /** Why the file was not read. */
  failure: string | null;
}

export interface LevhaSirketi extends NaceOnCard {
  id: string;
  name: string;
  taxNo: string | null;
  status?: string;
  naceSourceDetail?: string | null;
}

export interface VergiNoKarsilastirmasi {
  value: string | null;
  /** null: there is nothing to compare. */
  matchesCompany: boolean | null;
  message: string | null;
}

const NOT_COMPARED: VergiNoKarsilastirmasi = { value: null, matchesCompany: null, message: null };

export function compareTaxNo(
  { taxNo }: Pick<LevhaSirketi, 'taxNo'>,
  value: string | null,
  digerNo?: string,
): VergiNoKarsilastirmasi {
  // Only the card's number is stripped to digits, so "123 456 7890" equals "1234567890". The
  // document's two numbers are compared as they come and have to be bare digits already.
  const onCard = (taxNo ?? '').replace(/\D/g, '');
  if (!value) return { ...NOT_COMPARED, message: 'Belgede vergi kimlik numarası okunamadı.' };
  if (!onCard)
    return {
      value,
      matchesCompany: null,
      message:
        'Şirket kartında vergi kimlik numarası yok; belgedeki numara şirketle karşılaştırılamadı. Numarayı karta yazmayı düşünün.',
    };
  // onCard can't be empty here, so an absent digerNo never counts as a match.
  if (value === onCard || digerNo === onCard) return { value, matchesCompany: true, message: null };
  return {
    value,
    matchesCompany: false,
    message: `Levhadaki vergi kimlik numarası şirket kartındakinden farklı (levhada ${value}, kartta ${onCard}); levhanın bu şirkete ait olduğunu kontrol edin.`,
  };
}

export interface LevhaDegerlendirmesi {
  reading: VergiBelgesi | null;
  source: NaceSource;
  suggestion: NaceSuggestion | null;
  taxNo: VergiNoKarsilastirmasi;
  /** Why there is no suggestion. */
  reason: string | null;
  notes: readonly string[];
}

const yearMark = (year: number) => ` · levhadaki son yıl ${year}`;
/**
 * Has to keep matching what yearMark writes. If the wording of one changes alone, the year on a
 * card is no longer found and an older plate raises no conflict.
 */
const YEAR_MARK = /levhadaki son yıl (\d{4})/;

/** Why an old plate should not replace the code of a newer one. */
function olderThanCard(company: LevhaSirketi, code: string, year: number | undefined): string | null {
  // A card without the mark gives NaN, which is greater than no year, so there is no conflict.
  // With 2024 on the card, a plate of 2022 with another code gives the text; one of 2024 or 2025
  // gives null.
  const onCard = Number(YEAR_MARK.exec(company.naceSourceDetail ?? '')?.[1]);
  if (!isApprovedNace(company) || company.naceCode === code || !year || !(onCard > year)) return null;
  return `Şirket kartında daha yeni bir vergi levhasından (son yılı ${onCard}) onaylı ${company.naceCode} kodu var; bu levhanın son yılı ${year}. Kartı yine de değiştirmek istiyorsanız bunu ayrıca onaylamanız gerekir.`;
}

/** What a plate proposes for a company's card; nothing is written. */
export function evaluateLevha(
  company: LevhaSirketi,
  plate: OkunanLevha,
  fileId: string | null,
  time: Date,
): LevhaDegerlendirmesi {
  const { notes, failure, ocrUsed } = plate;
  if (failure !== null)
    return {
      reading: null,
      source: 'vergi_levhasi',
      suggestion: null,
      taxNo: NOT_COMPARED,
      reason: failure,
      notes,
    };
  const reading = parseFaaliyetBelgesi(plate.text);
  const { activity, issues, edition, vknChecksumOk, lastYear } = reading;
  const isPlate = reading.kind === 'vergi_levhasi';
  // Every kind but a plate, the unrecognised one included, is recorded as beyanname.
  const source = isPlate ? 'vergi_levhasi' : 'beyanname';
  const taxNo = compareTaxNo(company, reading.vkn, reading.digerNo);
  if (!activity) {
    // A bad check digit doesn't explain why the code is missing, so the first other issue becomes
    // the reason. The notes still receive all the issues.
    const reason =
      issues.find((issue) => !issue.includes('doğrulama basamağı')) ??
      'Belgeden faaliyet kodu okunamadı; kod tahmin edilmedi.';
    return { reading, source, suggestion: null, taxNo, reason, notes: [...notes, ...issues] };
  }
  const label = FAALIYET_BELGE_TURU_ETIKETLERI[reading.kind];
  // A copy, because the pushes below would otherwise add to the issues of the returned reading.
  const warnings = [...issues];
  // Only a real mismatch warns. A number that couldn't be compared is null: it adds no warning
  // here, but doesn't count as a match for the confidence either.
  if (taxNo.matchesCompany === false && taxNo.message) warnings.push(taxNo.message);
  if (!isPlate)
    warnings.push(
      `Dosya bir vergi levhası değil (${label}); kaynak "beyanname veya resmî belge" olarak kaydedilir.`,
    );
  const suggestion = buildNaceSuggestion({
    ...activity,
    source,
    detail: `${plate.fileName} · okunan tarih ${formatDate(time)} · ${label}${lastYear ? yearMark(lastYear) : ''}`,
    classification: edition,
    confidence: readingConfidence(
      { activityCode: activity.code, checkDigitValid: vknChecksumOk, edition },
      { ocrUsed, vknMatches: taxNo.matchesCompany === true, source },
    ),
    warnings,
    fileId,
    company,
  });
  // The conflict found while building the suggestion takes precedence; the age of the plate is
  // looked at only when there is none.
  const priorityConflict = suggestion.priorityConflict ?? olderThanCard(company, activity.code, lastYear);
  return {
    reading,
    source,
    suggestion: { ...suggestion, priorityConflict },
    taxNo,
    reason: null,
    notes,
  };
}
