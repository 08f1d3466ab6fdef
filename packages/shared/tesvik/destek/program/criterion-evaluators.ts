/*
 * Holds the rules by which single criteria are decided, in a table keyed by criterion code. Small
 * factories build the entries for yes/no facts, minimum numbers, choices from a ranked list and
 * company age, while NACE codes have an evaluator of their own. An evaluator first reads the
 * catalogue's parameter, if it needs one, then the declared fact, and compares them only when both
 * are usable. What can't be read or wasn't declared becomes an unverifiable answer with a message
 * saying which of the two it was.
 */
import { formatDate } from '../../../text/dates.ts';
import { foldText, valueKey } from '../../../text/folding.ts';
import { KOS_TRAINING_LABELS } from '../../kosgeb/training-levels.ts';
import { ENTERPRISE_SCALE_LABELS } from '../../veri/assessment-choices.ts';

/** What a company has declared, by the names of the facts; a missing or empty one is not known. */
export type Facts = Readonly<Record<string, unknown>>;

/**
 * "muaf" is missing here because exemptions are settled before an evaluator is called.
 */
export interface CriterionAnswer {
  status: 'saglandi' | 'saglanmadi' | 'dogrulanamadi';
  message: string;
}

export interface CriterionDefinition {
  label: string;
  /** What the criterion's parameter has to be; a yes or no needs none. */
  paramHint: string | null;
  evaluate(rule: { paramText: string | null }, facts: Facts): CriterionAnswer;
}

const unknown = (message: string): CriterionAnswer => ({ status: 'dogrulanamadi', message });
const answer = (met: boolean, message: string): CriterionAnswer => ({
  status: met ? 'saglandi' : 'saglanmadi',
  message,
});

/**
 * Blank text and values of other types become null, so callers treat them as not declared.
 */
const textOf = (fact: unknown) => (typeof fact === 'string' && fact.trim() ? fact.trim() : null);

/** "%30", "30,5" and "30.5" are numbers. */
function numberOf(text: string | null): number | null {
  // The pattern rejects signs, words and empty text, so "otuz" gives null and not NaN, which would
  // fail every comparison.
  const digits = (text ?? '').replace('%', '').replace(',', '.').trim();
  return /^\d+(\.\d+)?$/.test(digits) ? Number(digits) : null;
}

/**
 * The words only split when they stand between spaces, so "mikro ve küçük" gives two names while a
 * "ve" inside a word stays whole.
 */
const listOf = (text: string | null): string[] =>
  (text ?? '')
    .split(/[,;/]|\s(?:ve|veya|ya da)\s/i)
    .map((part) => part.trim())
    .filter(Boolean);

/**
 * Used when the catalogue is at fault; notDeclared below is for gaps in the company's file.
 */
const NO_PARAMETER = 'Ölçütün parametresi katalogda yazılı değil ya da okunamıyor; sonuç verilemez.';
const notDeclared = (what: string) => unknown(`${what} dosyada girilmemiş; sonuç verilemez.`);

/** What a company declares with yes or no; such a fact can also free it from a criterion. */
export const YES_NO_FACTS = {
  entrepreneurWomanOrYoung: 'Girişimci kadın ya da genç',
  teknogirisimRozeti: 'Teknogirişim rozeti var',
  fastGrowth: 'Hızlı büyüyen işletme',
  equityPositive: 'Özkaynak pozitif',
  profitAnyPositive: 'Bakılan yılların en az birinde kâr var',
  kosgebRecordActive: 'KOSGEB kaydı aktif',
  industryRegistry: 'Sanayi siciline kayıtlı',
  assessmentReportDone: 'Değerlendirme raporu tamam',
} as const;

function yesNo(fact: keyof typeof YES_NO_FACTS): CriterionDefinition {
  const label = YES_NO_FACTS[fact];
  return {
    label,
    paramHint: null,
    evaluate(_rule, facts) {
      const declared = facts[fact];
      // A declared false is an answer and fails the criterion; only a value that isn't a boolean
      // counts as undeclared.
      if (typeof declared !== 'boolean') return notDeclared(label);
      return answer(declared, `${label}: ${declared ? 'evet' : 'hayır'}.`);
    },
  };
}

const atLeast = (fact: string, label: string, paramHint: string): CriterionDefinition => ({
  label: `${label} en az`,
  paramHint,
  // The minimum itself is enough: "%30" against a declared 30 is met, while 59 against "60" is
  // not.
  evaluate({ paramText }, facts) {
    const least = numberOf(paramText);
    if (least === null) return unknown(NO_PARAMETER);
    const declared = facts[fact];
    // A number stored as text isn't converted and counts as not declared.
    if (typeof declared !== 'number') return notDeclared(label);
    const shown = String(declared).replace('.', ',');
    return answer(declared >= least, `${label} ${shown}; en az ${String(least).replace('.', ',')} aranıyor.`);
  },
});

/** Words that say nothing about which class or level is meant. */
const FILLERS =
  /\b(isletme(ler)?(i|leri)?|olcekli|buyuklukte(ki)?|mezunu|mezunlari|mezuniyeti|duzeyi|derecesi)\b/g;
/**
 * Without fillers and spaces, "Küçük işletme" and "kucuk" both come down to "kucuk", and spellings
 * that differ only in spacing are equal.
 */
const bareName = (text: string) => foldText(text).replace(FILLERS, '').replaceAll(' ', '');

/** In folded letters: "lisans ve üzeri", "en çok orta". */
const FROM = /^en az | (?:(?:ve|veya|ya da) )?(?:uzeri|ustu|yukarisi)$/;
const UP_TO = /^en (?:cok|fazla) | (?:(?:ve|veya|ya da) )?(?:alti|asagisi)$/;

/** The codes that a parameter accepts, by code or name; none when a word of it isn't known. `codes` rise. */
function acceptedCodes(
  paramText: string | null,
  codes: readonly string[],
  codeOf: (name: string) => string | undefined,
): string[] | null {
  const accepted = new Set<string>();
  // Only commas and semicolons split here, so that "ve üzeri" stays with the name it qualifies.
  for (const part of (paramText ?? '').split(/[,;]/).map(valueKey).filter(Boolean)) {
    // The range words have to go before listOf splits at "ve"; otherwise "lisans ve üzeri" would
    // leave "uzeri" as an unknown name. A range word applies to each name in its part.
    for (const name of listOf(part.replace(FROM, '').replace(UP_TO, ''))) {
      const code = codeOf(name);
      // One unknown name voids the whole parameter. Skipping it would judge "büyük hariç" by a
      // rule the catalogue didn't state.
      if (code === undefined) return null;
      const at = codes.indexOf(code);
      // With the codes a, b, c and the name b at index 1, "b ve üzeri" takes slice(1, 3), b and c;
      // "en çok b" takes slice(0, 2), a and b; a plain "b" takes slice(1, 2).
      const reached = codes.slice(UP_TO.test(part) ? 0 : at, FROM.test(part) ? codes.length : at + 1);
      for (const one of reached) accepted.add(one);
    }
  }
  // Filtering the full list returns the codes from lowest to highest, whatever order the parameter
  // used, and without repeats.
  return codes.filter((code) => accepted.has(code));
}

/** `names` are what the user sees in place of the codes, from the lowest to the highest. */
const oneOf = (
  fact: string,
  label: string,
  paramHint: string,
  names: Readonly<Record<string, string>>,
): CriterionDefinition => ({
  label,
  paramHint,
  evaluate({ paramText }, facts) {
    // The key order of `names` is the ranking that "ve üzeri" and "en çok" rely on, so reordering
    // the labels changes which codes are accepted.
    const codes = Object.keys(names);
    const codeOf = (name: string) =>
      codes.find((code) => [code, names[code] ?? code].some((known) => bareName(known) === bareName(name)));
    const accepted = acceptedCodes(paramText, codes, codeOf);
    // Covers both null for an unknown name and the empty list that a blank parameter gives.
    if (!accepted?.length) return unknown(NO_PARAMETER);
    const declared = textOf(facts[fact]);
    if (declared === null) return notDeclared(label);
    // The declaration goes through the same lookup as the parameter, so it may be a code or a
    // displayed name.
    const code = codeOf(declared);
    if (code === undefined) return unknown(`${label} "${declared}" olarak yazılmış; sonuç verilemez.`);
    const nameOf = (known: string) => names[known] ?? known;
    return answer(
      accepted.includes(code),
      `${label}: ${nameOf(code)}; kabul edilenler: ${accepted.map(nameOf).join(', ')}.`,
    );
  },
});

/**
 * Both age criteria compare the application date with the anniversary of the founding. ISO dates
 * sort as text in calendar order, so plain string comparison is enough, and the anniversary itself
 * satisfies "en çok" as well as "en az".
 */
const companyAge = (label: string, isMet: (appliedOn: string, anniversary: string) => boolean) => ({
  label,
  paramHint: 'Yıl sayısı, örneğin 3',
  evaluate({ paramText }: { paramText: string | null }, facts: Facts): CriterionAnswer {
    const years = numberOf(paramText);
    // The years are added to the year digits of the date, so a fraction such as 2,5 can't be used.
    if (years === null || !Number.isInteger(years)) return unknown(NO_PARAMETER);
    const [founded, applied] = [textOf(facts.foundedOn), textOf(facts.appliedOn)];
    if (founded === null) return notDeclared('Kuruluş tarihi');
    if (applied === null) return notDeclared('Başvuru tarihi');
    // "2023-05-10" with 3 years gives "2026-05-10": an application on that day is still within "en
    // çok 3", one on 2026-05-11 is not. A founding on 29 February may give a day the calendar
    // lacks, but as text it still sorts between 28 February and 1 March.
    const anniversary = `${Number(founded.slice(0, 4)) + years}${founded.slice(4)}`;
    return answer(
      isMet(applied, anniversary),
      `Kuruluş ${formatDate(founded)}, başvuru ${formatDate(applied)}; sınır ${years} yıl.`,
    );
  },
});

/** "C" names a section, "62" a division, "26.20" a class with all below it. */
const naceCovers = (accepted: string, code: string, section: string | null) =>
  /^[a-z]$/i.test(accepted)
    ? accepted.toUpperCase() === section
    : code.replaceAll('.', '').startsWith(accepted.replaceAll('.', ''));

const nace: CriterionDefinition = {
  label: 'NACE kodu',
  paramHint: 'Kabul edilen kısım harfleri ya da kodlar, virgülle: C, 62, 26.20',
  evaluate({ paramText }, facts) {
    const accepted = listOf(paramText);
    // Each entry has to be a single letter or start with two digits. One malformed entry makes the
    // criterion unverifiable, because the rest of the list might wrongly fail the company.
    if (!accepted.length || !accepted.every((entry) => /^([a-z]|\d{2}[\d.]*)$/i.test(entry)))
      return unknown(NO_PARAMETER);
    const code = textOf(facts.naceCode);
    if (code === null) return notDeclared('NACE kodu');
    // A declared code isn't enough; until it is marked as verified by a document, the criterion is
    // neither met nor failed.
    if (facts.naceVerified !== true)
      return unknown(`NACE kodu ${code} belgeyle doğrulanmamış; sonuç verilemez.`);
    // One matching entry suffices. "26.2" is compared without dots as "262", which is how "262011"
    // from 26.20.11 starts, so a prefix may end in the middle of a group.
    const met = accepted.some((entry) => naceCovers(entry, code, textOf(facts.naceSection)));
    return answer(met, `NACE kodu ${code}; kabul edilenler: ${accepted.join(', ')}.`);
  },
};

/** How each criterion of the catalogue is judged, by its code. A missing fact never counts as met or failed. */
export const CRITERION_EVALUATORS: Readonly<Record<string, CriterionDefinition>> = {
  isletme_yasi_en_cok: companyAge('İşletme yaşı en çok', (applied, anniversary) => applied <= anniversary),
  isletme_yasi_en_az: companyAge('İşletme yaşı en az', (applied, anniversary) => applied >= anniversary),
  kobi_sinifi: oneOf(
    'kobiClass',
    'KOBİ sınıfı',
    'Kabul edilen sınıflar, virgülle: mikro, kucuk, orta',
    ENTERPRISE_SCALE_LABELS,
  ),
  nace_kodu: nace,
  ortaklik_payi: atLeast('partnershipPercent', 'Ortaklık payı', 'Yüzde, örneğin 30'),
  egitim_duzeyi: oneOf(
    'trainingLevel',
    'Eğitim düzeyi',
    'Kabul edilen düzeyler, virgülle',
    KOS_TRAINING_LABELS,
  ),
  juri_puani: atLeast('jurorScore', 'Jüri puanı', 'Puan, örneğin 60'),
  kadin_ya_da_genc: yesNo('entrepreneurWomanOrYoung'),
  teknogirisim_rozeti: yesNo('teknogirisimRozeti'),
  hizli_buyuyen: yesNo('fastGrowth'),
  ozkaynak_pozitif: yesNo('equityPositive'),
  kar_pozitif: yesNo('profitAnyPositive'),
  kosgeb_kaydi: yesNo('kosgebRecordActive'),
  sanayi_sicili: yesNo('industryRegistry'),
  degerlendirme_raporu: yesNo('assessmentReportDone'),
};
