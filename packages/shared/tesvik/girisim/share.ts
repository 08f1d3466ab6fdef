/*
 * Assesses employee shares: how much of their value is exempt from wage tax, how much is taxable,
 * and what an early sale takes back. `assessShares` goes through the shares in order of
 * acquisition and hands each one what the same person's earlier shares of that calendar year have
 * used of the limit. `assessShare` computes the exemption first, because the repayment builds on
 * it, and both add to the same lists of steps, issues and parameters. Unknown input gives a
 * missing figure with a reason, and that uncertainty carries over to later shares of the year.
 */
import { D, Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatPercent, formatTRY, readDecimal } from '../../text/display.ts';
import { identityKey } from '../../text/folding.ts';
import { gvTarifesi, tarifeUygula } from '../../vergi/gelir/tariff.ts';
import { ParametreOkuyucu } from '../../vergi/hesap/reader.ts';
import type { ParameterReading } from '../arge/parameters.ts';
import type { SharePhase } from './deal-values.ts';
import { type GirisIssue, issuesOf } from './issue.ts';
import { girisAddMonths, girisMissingParamNote, legalFigure, readGirisParam } from './parameters.ts';

export interface ShareInput {
  personRef: string;
  phase: SharePhase;
  grantedOn: string | null;
  acquiredOn: string | null;
  soldOn: string | null;
  shares: string | null;
  acquisitionValueMinor: number | null;
  valuationBasis: string | null;
  saleProceedsMinor: number | null;
  annualWageMinor: number | null;
}

export interface ShareAssessment {
  valuePerShare: Figure;
  exempt: Figure;
  taxable: Figure;
  /** The share of the waived tax that an early sale takes back; none while nothing is sold. */
  repaidShare: Figure | null;
  /**
   * Null while nothing is sold; a missing figure when a sale is recorded but the tax can't be
   * computed.
   */
  repaidTax: Figure | null;
  saleGain: Figure | null;
  steps: string[];
  issues: GirisIssue[];
  params: ParameterReading[];
}

const MONTHS_IN_YEAR = 12;

/** "3|1;6|0.75": sold within three years all of the tax is taken back, within six three quarters. */
function repaymentBands(text: string | null): { years: number; share: Decimal }[] | null {
  // Null or empty text still splits into one empty band, which fails the pattern. A single
  // malformed band, even from a trailing semicolon, voids the whole text, so no partial rule is
  // ever applied.
  const bands = (text ?? '').split(';').map((band) => /^\s*(\d{1,2})\|(\d+(?:\.\d+)?)\s*$/.exec(band));
  return bands.every((band) => band !== null)
    ? bands.map(([, years, share]) => ({ years: Number(years), share: D(share ?? '0') }))
    : null;
}

/** The wage tax on the exempt value, on top of the year's wage. */
function waivedTax(exempt: Decimal, wage: Decimal, set: ParameterSet, date: string): Figure {
  // The tariff is read for the given date, which is the day of acquisition, when the tax was
  // waived.
  const tariff = gvTarifesi({ p: new ParametreOkuyucu({ defter: set }, date) }, 'ucret');
  if (!tariff)
    return missing(
      'Geri alınacak vergi hesaplanamadı: gelir vergisi ücret tarifesi Parametreler defterinde yok.',
      [],
      ['gelir vergisi tarifesi'],
      'para',
    );
  const taxOf = (base: Decimal) => tarifeUygula(base, tariff.tarife).vergi;
  // The difference of two taxes, because the tariff is progressive. With 15% up to 100 and 20%
  // above, a wage of 80 and an exemption of 50 give 21 − 12 = 9, whereas taxing the 50 alone would
  // give 7.5.
  return figure(taxOf(wage.plus(exempt)).minus(taxOf(wage)), tariff.kaynaklar, { unit: 'para' });
}

interface Surroundings {
  /** What the person's earlier shares of the calendar year have used of its limit; none where that isn't known. */
  usedBefore: Decimal | null;
  /** Why the company had no valid badge on the day. */
  lacksBadge: string | null;
}

/** A person's shares of a calendar year have one limit, which the earlier ones use first. */
export function assessShares<Share extends ShareInput & { id: string; status: string }>(
  shares: readonly Share[],
  set: ParameterSet,
  lacksBadgeOn: (day: string) => string | null,
): ReadonlyMap<string, ShareAssessment> {
  // Three states matter: no entry means that nothing is used yet, a value is the sum used, and
  // null means that the sum can't be known.
  const used = new Map<string, Decimal | null>();
  // `toSorted` leaves the caller's list as it was. The id settles equal days, so the limit is
  // shared out the same way on each run.
  const inOrder = shares.toSorted(
    (a, b) => (a.acquiredOn ?? '').localeCompare(b.acquiredOn ?? '') || a.id.localeCompare(b.id),
  );
  return new Map(
    inOrder.map((share) => {
      const { id, acquiredOn, personRef, phase, status } = share;
      // Folding the reference lets different spellings of one person meet in a single limit. An
      // undated share gets a key without a year, which is never written below.
      const key = `${identityKey(personRef)} ${acquiredOn?.slice(0, 4)}`;
      // A plain `?? ZERO` would turn the stored null into an unused limit and grant too much.
      const usedBefore = used.get(key) ?? (used.has(key) ? null : ZERO);
      const lacksBadge = acquiredOn ? lacksBadgeOn(acquiredOn) : null;
      const assessment = assessShare(share, set, { usedBefore, lacksBadge });
      // Only active shares that aren't cancelled and had a valid badge use up the limit; the
      // others are assessed without reducing what remains for later ones. An unknown exemption
      // stores null, which makes each later share of that person and year unknown as well.
      if (acquiredOn && status === 'aktif' && phase !== 'iptal' && !lacksBadge)
        used.set(
          key,
          assessment.exempt.value && usedBefore ? usedBefore.plus(assessment.exempt.value) : null,
        );
      return [id, assessment];
    }),
  );
}

export function assessShare(
  share: ShareInput,
  set: ParameterSet,
  { usedBefore, lacksBadge }: Surroundings = { usedBefore: ZERO, lacksBadge: null },
): ShareAssessment {
  const { acquiredOn, soldOn, phase } = share;
  const { issues, add } = issuesOf(share.personRef);
  // `exemptionOf` and `repayment` below add to these lists as they run, so the order of their
  // calls is the order in which readings and steps are shown.
  const params: ParameterReading[] = [];
  const steps: string[] = [];
  const unknown = (reason: string, ...names: string[]) => missing(reason, [], names, 'para');
  // Null is unknown, but an entered zero becomes a Decimal, which is truthy and so passes the
  // tests for known input below.
  const value = share.acquisitionValueMinor === null ? null : minorToDecimal(share.acquisitionValueMinor);
  const wage = share.annualWageMinor === null ? null : minorToDecimal(share.annualWageMinor);
  const count = readDecimal(share.shares);

  const cancelled = phase === 'iptal';
  if (!cancelled && acquiredOn && share.grantedOn && acquiredOn < share.grantedOn)
    add('iktisap_once', 'uyari', 'iktisap tarihi, payın verilme tarihinden önce.');
  if (!cancelled && value && !share.valuationBasis)
    add(
      'degerleme_dayanagi',
      'uyari',
      'payın değeri yazılmış, ancak değerleme yöntemi ya da belgesi yazılmamış.',
    );
  if ((phase === 'iktisap' || phase === 'satildi') && !acquiredOn)
    add(
      'iktisap_tarihi',
      'kritik',
      'iktisap tarihi yazılmadan kuralın hangi sürümünün uygulanacağı belirlenemez.',
    );
  if (phase === 'satildi' && !soldOn)
    add('satis_tarihi', 'kritik', 'satılmış görünüyor, ancak satış tarihi yazılmamış.');

  // The same missing figure stands for both parts when anything is unknown, since neither can be
  // told without the other.
  function exemptionOf(): { exempt: Figure; taxable: Figure } {
    const none = (figure: Figure) => ({ exempt: figure, taxable: figure });
    if (cancelled)
      return none(figure(0, [], { unit: 'para', note: 'İptal edilen pay için istisna hesaplanmaz.' }));
    if (!acquiredOn || !value || !wage) {
      const names = Object.entries({
        'iktisap tarihi': acquiredOn,
        'iktisap değeri': value,
        'yıllık ücret': wage,
      })
        .filter(([, known]) => !known)
        .map(([name]) => name);
      return none(unknown(`İstisna hesaplanamadı: ${names.join(', ')} yazılmamış.`, ...names));
    }
    const multiple = readGirisParam(set, 'wageMultiple', acquiredOn);
    params.push(multiple);
    if (!multiple.value) return none(unknown(girisMissingParamNote(multiple, acquiredOn), multiple.code));
    // A missing badge yields an unknown figure with a critical issue, not a zero exemption.
    if (lacksBadge) {
      const reason = `Payın iktisap edildiği günde ${lacksBadge}; rozeti olmayan şirketin payları istisna değildir (GVK md. 17).`;
      add('rozet_yok', 'kritik', reason);
      return none(unknown(reason, 'teknogirişim rozeti'));
    }
    // True only for null; a usage of zero is a Decimal and goes on to the calculation.
    if (!usedBefore) {
      const reason = 'Aynı yıl verilen önceki payların istisnası bilinmediği için kalan sınır hesaplanamadı.';
      return none(unknown(reason, 'önceki payların istisnası'));
    }
    const limit = wage.times(multiple.value);
    // With a wage of 100,000, a multiple of 2 and 150,000 already used, 50,000 remain, so of a
    // value of 80,000 the exempt part is 50,000 and 30,000 is taxable. The inner maximum keeps an
    // overused limit from making the exemption negative.
    const exempt = Decimal.min(value, Decimal.max(limit.minus(usedBefore), ZERO));
    if (!usedBefore.isZero())
      steps.push(`Yılın önceki payları sınırın ${formatTRY(usedBefore)} kısmını kullandı.`);
    steps.push(
      `İstisna sınırı: yıllık ücret ${formatTRY(wage)} × ${multiple.value.toString().replace('.', ',')} = ${formatTRY(limit)}.`,
      `İstisna: ${formatTRY(value)} değerin ${formatTRY(exempt)} kısmı; ücret olarak vergilenecek kısım ${formatTRY(value.minus(exempt))}.`,
    );
    return { exempt: legalFigure(exempt, [multiple]), taxable: legalFigure(value.minus(exempt), [multiple]) };
  }
  // Must run before `repayment`, which reads `exempt`.
  const { exempt, taxable } = exemptionOf();

  function repayment(): Pick<ShareAssessment, 'repaidShare' | 'repaidTax'> {
    if (!soldOn || !acquiredOn || cancelled) return { repaidShare: null, repaidTax: null };
    // The rule in force on the day of acquisition governs the sale, however much later that takes
    // place.
    const reading = readGirisParam(set, 'repayment', acquiredOn);
    params.push(reading);
    const bands = repaymentBands(reading.text);
    if (!bands) {
      const unread = unknown(girisMissingParamNote(reading, acquiredOn), reading.code);
      return { repaidShare: unread, repaidTax: unread };
    }
    // The first band that fits wins, so the bands must stand in ascending years. Under
    // "3|1;6|0.75", shares acquired on 2024-03-15 give 1 when sold up to and including 2027-03-15,
    // 0.75 up to 2030-03-15 and zero after that.
    const part =
      bands.find(({ years }) => soldOn <= (girisAddMonths(acquiredOn, years * MONTHS_IN_YEAR) ?? ''))
        ?.share ?? ZERO;
    const repaidShare = legalFigure(part, [reading], { unit: 'oran' });
    // Nothing is taken back here, so the tax is a known zero even where the exemption itself is
    // unknown.
    if (part.isZero()) return { repaidShare, repaidTax: legalFigure(0, [reading]) };
    add(
      'erken_satis',
      'kritik',
      `pay erken satılmış; istisna edilen verginin ${formatPercent(part, 0)} kısmı geri alınır.`,
    );
    // Passes on the unknown exemption, so the reader gets the original reason for the missing tax.
    if (!exempt.value || !wage) return { repaidShare, repaidTax: exempt };
    const waived = waivedTax(exempt.value, wage, set, acquiredOn);
    if (!waived.value) return { repaidShare, repaidTax: waived };
    const repaid = waived.value.times(part);
    steps.push(
      `Erken satış: alınmayan vergi ${formatTRY(waived.value)} × ${formatPercent(part, 0)} = ${formatTRY(repaid)}.`,
    );
    return {
      repaidShare,
      repaidTax: figure(repaid, [...waived.sources, reading.source], {
        unit: 'para',
        status: 'tahmini',
        note: 'Alınmayan vergi, yıllık ücretin üstüne eklenen istisna tutarına ücret tarifesi uygulanarak tahmin edildi; gecikme faizi ve kesintiler hariçtir.',
      }),
    };
  }

  // Compared with the acquisition value, not with the exempt part; a sale below that value gives a
  // negative gain.
  const proceeds = share.saleProceedsMinor === null ? null : minorToDecimal(share.saleProceedsMinor);
  return {
    valuePerShare:
      value && count?.greaterThan(0)
        ? figure(value.dividedBy(count), [], { unit: 'para' })
        : unknown('Pay başına değer için toplam değeri ve pay adedini yazın.', 'pay adedi'),
    exempt,
    taxable,
    ...repayment(),
    saleGain:
      proceeds && value
        ? figure(proceeds.minus(value), [], {
            unit: 'para',
            note: 'Satış kazancının vergisi ayrıca değerlendirilir.',
          })
        : null,
    steps,
    issues,
    params,
  };
}
