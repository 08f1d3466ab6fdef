/*
 * Turns the answers about place, activity and topic into the facts that the programmes are judged
 * by. Region and technology class each come from a helper that returns the finding with a note on
 * how it was reached, and factsOf joins them with the topic, the district and the earthquake
 * arrangement. For region and technology class a match in the lists goes before what the user
 * declared. For topic, district and earthquake zone either the list or the declaration is enough.
 */
import { formatNaceDigits } from '../../../sirket/companies/nace.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { earthquake as earthquakeDataset } from '../../veri/earthquake.ts';
import { EK5_MATCH_NOTE, isEk5District } from '../../veri/ek5-districts.ts';
import { priorityTopics } from '../../veri/priority-topics.ts';
import { provinceNamed } from '../../veri/provinces.ts';
import {
  TESVIK_TECHNOLOGY_LABELS,
  type TechnologyClass,
  technologyOf,
} from '../../veri/technology-classes.ts';
import { HEDEF_TAX_REDUCTION_EXCLUDED_PROVINCE } from '../definitions.ts';
import type { EligibilityEngineInput } from './input.ts';

/** What follows from a user's answers by the lists of the decision. */
export interface EligibilityFacts {
  /**
   * None when neither a known province nor a choice by hand gives one.
   */
  region: number | null;
  technology: TechnologyClass;
  priorityDeclared: boolean;
  /**
   * Follows the province that was found, not the raw answer, so a name missing from the table
   * makes it false.
   */
  inIstanbul: boolean;
  ek5District: boolean;
  /** Within the temporary arrangement, as far as a province tells. */
  earthquake: boolean;
  /** How each of them was found. */
  notes: string[];
  /**
   * None outside the zone. After the deadline it says that the arrangement was not applied.
   */
  earthquakeNote: string | null;
}

export const normalizeNace = formatNaceDigits;

type Place = Pick<EligibilityEngineInput, 'province' | 'inIstanbul' | 'manualRegion'>;

/** A province that the list knows decides; else the answer about İstanbul, else the region chosen by hand. */
export function regionOf({ province, inIstanbul, manualRegion }: Place) {
  const excluded = HEDEF_TAX_REDUCTION_EXCLUDED_PROVINCE.value;
  // The answer about İstanbul counts only when no province was written. With "Atlantis" it is
  // passed over, and the region chosen by hand is used, with the unknown name mentioned in the
  // note.
  const known = provinceNamed(province) ?? (inIstanbul && !province ? provinceNamed(excluded) : undefined);
  if (known)
    return {
      region: known.region,
      province: known.name,
      note: `${known.name} EK-2 tablosuna göre ${known.region}. bölgededir.`,
    };
  const unknown = province ? `"${province}" EK-2 tablosunda bulunamadı; ilin adını kontrol edin. ` : '';
  return {
    region: manualRegion,
    province: null,
    note: `${unknown}${manualRegion ? `Elle seçilen ${manualRegion}. bölge esas alındı.` : 'Bölge belirlenemedi; ili ya da bölgeyi seçin.'}`,
  };
}

/**
 * The class found by the code wins unless it is "diger"; in that case, or without a match, the
 * declared class stands and the note gives the reason.
 */
function technologyFacts({ naceCode, declaredTechnology }: EligibilityEngineInput) {
  const code = normalizeNace(naceCode ?? '');
  // An empty code is not looked up and counts as no match.
  const match = code && technologyOf(code);
  const declared = TESVIK_TECHNOLOGY_LABELS[declaredTechnology].toLocaleLowerCase('tr');
  if (match && match.class !== 'diger')
    return {
      technology: match.class,
      note: `${code} kodunun teknoloji sınıfı: ${TESVIK_TECHNOLOGY_LABELS[match.class].toLocaleLowerCase('tr')} (${match.rule?.note}).`,
    };
  const why = match
    ? `${code} yüksek ve orta-yüksek teknoloji listesinde yok`
    : naceCode
      ? `"${naceCode}" kodunun sınıfı bulunamadı`
      : 'NACE kodu girilmedi';
  return { technology: declaredTechnology, note: `${why}; beyan edilen sınıf alındı: ${declared}.` };
}

export function factsOf(input: EligibilityEngineInput, asOf: string): EligibilityFacts {
  const place = regionOf(input);
  const { technology, note } = technologyFacts(input);
  const topic = priorityTopics.data.topics.find(({ clause }) => clause === input.priorityClause);
  // Looks up the province by its name in the table, not as typed, so a district needs a recognised
  // province to be found.
  const inEk5List = place.province && input.district && isEk5District(place.province, input.district);

  const { provinces, lastApplicationDate, note: arrangement } = earthquakeDataset.data;
  const inZone = input.earthquakeZone || (place.province !== null && provinces.includes(place.province));
  // Compared as text, which works only for dates written year first. An application on the last
  // day itself is still in time.
  const expired = asOf > lastApplicationDate;
  return {
    region: place.region,
    technology,
    priorityDeclared: input.priorityTopicDeclared || topic !== undefined,
    inIstanbul: place.province === HEDEF_TAX_REDUCTION_EXCLUDED_PROVINCE.value,
    ek5District: input.ek5District || Boolean(inEk5List),
    earthquake: inZone && !expired,
    notes: [
      place.note,
      note,
      ...(topic ? [`Seçilen konu: (${topic.clause}) ${topic.title}. ${topic.conditionNote}`] : []),
      ...(inEk5List ? [`${input.district} EK-5 listesinde: ${EK5_MATCH_NOTE}.`] : []),
    ],
    earthquakeNote: !inZone
      ? null
      : expired
        ? `Deprem bölgesi geçici düzenlemesinin son müracaat tarihi ${formatDateTR(lastApplicationDate)} idi; düzenleme uygulanmadı.`
        : arrangement,
  };
}
