/*
 * Decides whether an activity code is certain enough for automatic eligibility and finds its
 * technology class. The code is trimmed and normalized, its edition is checked against that of the
 * mapping, and only then is the class looked up. Findings go two ways: what is put in `missing`
 * closes the gate, while `notes` only inform. The checks don't stop at the first failure, so the
 * user sees several open points at once.
 */
import type { NaceEdition } from '../../../sirket/companies/nace.ts';
import { NACE_CLASSIFICATION_LABELS, NACE_MAPPING_CLASSIFICATION } from '../../veri/assessment-choices.ts';
import type { IncentiveDatasets } from '../../veri/datasets.ts';
import type { TechnologyClass } from '../../veri/technology-classes.ts';
import { normalizeNace } from '../uygunluk/facts.ts';

export interface NaceGateInput {
  naceCode: string | null;
  classification: NaceEdition;
  /** The user has compared the code with the activity certificate or the tax plate. */
  verified: boolean;
}

export interface NaceGate {
  /**
   * True exactly when `missing` is empty. A code that is found but not verified has a
   * `technologyClass` and is refused all the same.
   */
  autoEligibilityAllowed: boolean;
  normalizedCode: string | null;
  /**
   * Null when no lookup was possible or the code wasn't found; `diger` is a real result and
   * doesn't close the gate.
   */
  technologyClass: TechnologyClass | null;
  missing: string[];
  notes: string[];
}

const CLASS_WORDS: Readonly<Record<TechnologyClass, string>> = {
  yuksek: 'yüksek teknoloji',
  orta_yuksek: 'orta-yüksek teknoloji',
  diger: 'diğer (listelerde yok)',
};

/** Whether an activity code is certain enough for an investment to be called eligible. */
export function evaluateNaceGate(
  { naceCode, classification, verified }: NaceGateInput,
  datasets: IncentiveDatasets,
): NaceGate {
  const missing: string[] = [];
  const notes: string[] = [];
  // Each call closes the gate, so a remark that shouldn't block belongs in `notes`.
  const lacks = (what: string) => missing.push(`NACE doğrulanmalı: ${what}`);
  // A code of blanks only becomes empty here and is reported as not entered, not as malformed.
  const entered = naceCode?.trim();
  const code = entered ? normalizeNace(entered) : null;
  if (!entered) lacks('faaliyet kodu girilmediği için otomatik uygunluk verilemez.');
  else if (!code) lacks(`"${entered}" tanınan bir NACE kodu biçimi değil (örnek 25.99).`);

  const labels = NACE_CLASSIFICATION_LABELS;
  // US-97 gets its own message because the user has to replace the code. The `else` keeps the
  // general message about editions from being added to it.
  if (classification === 'us97')
    lacks(
      'kod US-97 sınıflamasında girilmiş; programda US-97 → NACE eşleme verisi bulunmadığından kodu faaliyet belgenizdeki NACE Rev.2.1 karşılığıyla değiştirin.',
    );
  else if (classification !== NACE_MAPPING_CLASSIFICATION)
    lacks(
      `kod ${labels[classification]} sürümünde girilmiş; teknoloji sınıfı eşlemesi ${labels[NACE_MAPPING_CLASSIFICATION]} sürümündedir.`,
    );

  // Looked up only in the edition of the mapping, since the same digits may stand for another
  // activity in another edition. The check is repeated below so that a wrong edition isn't also
  // reported as a code that wasn't found.
  const match = code && classification === NACE_MAPPING_CLASSIFICATION ? datasets.technologyOf(code) : null;
  if (match) {
    const note = match.rule ? ` (${match.rule.note})` : '';
    notes.push(`Eşleme: ${code} → ${CLASS_WORDS[match.class]}${note}.`);
  } else if (code && classification === NACE_MAPPING_CLASSIFICATION)
    lacks(`${code} kodu teknoloji sınıfı eşleme listesinde bulunamadı.`);
  if (!verified) lacks('kodun faaliyet belgesi veya vergi levhasıyla doğrulandığı işaretlenmemiş.');
  // An unconfirmed data set adds a note but leaves the gate as it is.
  if (code && datasets.raw.technology.status !== 'dogrulandi')
    notes.push(
      'Teknoloji sınıfı eşleme veri seti "doğrulanmalı" durumundadır; ürün bazında GTİP doğrulaması ayrıca gerekir.',
    );
  return {
    autoEligibilityAllowed: !missing.length,
    normalizedCode: code,
    technologyClass: match?.class ?? null,
    missing,
    notes,
  };
}
