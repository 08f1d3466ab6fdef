// Which share of the wage tax Law 5746 waives for a diploma.
import { ARGE_CODES } from './parameters.ts';
import type { ArgeEducation } from './records.ts';

const { rateDoctorate, rateMaster, rateOther } = ARGE_CODES[5746];

/**
 * A null code means that no rate may be applied yet. The alternatives then tell whether two rates
 * remain possible or nothing is known.
 */
export interface RateDecision {
  code: string | null;
  /** Two rates are possible. */
  ambiguous: boolean;
  alternatives: string[];
  basis: string;
}

export interface ProgramArea {
  programAreaOk: boolean | null;
  programAreaValidFrom: string | null;
  programAreaValidTo: string | null;
}

const decided = (code: string, basis: string): RateDecision => ({
  code,
  ambiguous: false,
  alternatives: [],
  basis,
});
/**
 * Ambiguity follows from the alternatives, so an empty list means undecided without being
 * ambiguous.
 */
const undecided = (alternatives: string[], basis: string): RateDecision => ({
  code: null,
  ambiguous: alternatives.length > 0,
  alternatives,
  basis,
});

/** Whether the diploma counts as one of the supported fields on the month's first day, and why not. */
function inProgram(
  { programAreaOk, programAreaValidFrom: from, programAreaValidTo: to }: ProgramArea,
  period: string,
): { counts: boolean | null; note: string } {
  const date = `${period}-01`;
  // Passes false and null through unchanged, so an unknown field does not turn into a refusal. The
  // validity dates matter only for a confirmed field.
  if (!programAreaOk) return { counts: programAreaOk, note: '' };
  // ISO dates compare correctly as text. The last day is included, and a validity that ends on 10
  // March still counts for all of March, because the first day decides.
  if (to && date > to)
    return {
      counts: false,
      note: ' Program alanı kaydının geçerlilik süresi bu dönemden önce bittiğinden programda sayılmadı.',
    };
  // A validity from 15 March does not count for March but does from April on.
  if (from && date < from)
    return {
      counts: false,
      note: ' Program alanı kaydı bu dönemde henüz geçerli olmadığından programda sayılmadı.',
    };
  return { counts: true, note: '' };
}

export function decideRate5746(
  education: ArgeEducation | null,
  program: ProgramArea | null,
  period: string,
): RateDecision {
  // Without any program record the field is unknown, which is not the same as outside the
  // supported fields.
  const { counts, note } = program ? inProgram(program, period) : { counts: null, note: '' };
  switch (education) {
    // No alternatives are offered, because without a diploma any of the rates might apply.
    case null:
      return undecided(
        [],
        'Çalışanın eğitim seviyesi (diploma) kayıtlı olmadığı için 5746 terkin oranı belirlenemez; diploma bilgisi girilmelidir.',
      );
    // A doctorate has the highest rate whatever the field, so the program's validity is not looked
    // at.
    case 'doktora':
      return decided(rateDoctorate, 'Doktoralı personel: 5746 md. 3/2 en yüksek oran.');
    case 'yuksek_lisans':
      // This must come before the choice below, where null would be read as "outside the fields"
      // and silently give the lower rate.
      if (counts === null)
        return undecided(
          [rateMaster, rateDoctorate],
          'Yüksek lisanslı personelin diploması desteklenecek program alanlarından birinde mi bilinmediği için oran ikinci ya da en yüksek oran olabilir.',
        );
      return counts
        ? decided(
            rateDoctorate,
            'Desteklenecek program alanlarından birinde en az yüksek lisans derecesi: 5746 md. 3/2 en yüksek oran.',
          )
        : decided(
            rateMaster,
            `Yüksek lisanslı personel (program alanı dışında): 5746 md. 3/2 ikinci oran.${note}`,
          );
    // The same three outcomes as for a master's degree, one rate lower: a supported field gives
    // the second rate, any other the rate for other staff.
    case 'lisans':
      if (counts === null)
        return undecided(
          [rateOther, rateMaster],
          'Lisans mezunu personelin diploması desteklenecek program alanlarından birinde mi bilinmediği için oran diğer personel oranı ya da ikinci oran olabilir.',
        );
      return counts
        ? decided(
            rateMaster,
            'Desteklenecek program alanlarından birinde lisans derecesi: 5746 md. 3/2 ikinci oran.',
          )
        : decided(
            rateOther,
            `Lisans mezunu personel (program alanı dışında): 5746 md. 3/2 diğer personel oranı.${note}`,
          );
    // The field plays no part here. With no default branch, a new education level shows up as a
    // type error under strict checks instead of getting some rate by accident.
    case 'lisans_alti':
      return decided(rateOther, 'Lisans altı eğitimli personel: 5746 md. 3/2 diğer personel oranı.');
  }
}
