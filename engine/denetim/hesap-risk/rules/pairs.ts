// Accounts that must agree with the contra account that belongs to them.

import { ownMethod } from '#shared/denetim/hesap-risk/scoring.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { ScanContext, ScanLine } from '../context.ts';
import {
  applied,
  balanceOf,
  codesOf,
  guidanceOf,
  type HesapRiskRule,
  hit,
  isCredit,
  isDebit,
  isOf,
  LINKS,
  label,
  linesOf,
  type RuleHit,
  stands,
  step,
  structural,
  sumCredit,
  sumDebit,
  sumNet,
  THP_BASIS,
  TOLERANCE,
} from '../rule.ts';

/**
 * Each claim account is matched with its own provision account only: a provision on 129 does not
 * cover a claim on 138. Both rules on doubtful claims below read this one table.
 */
const HESAPRISK_SUPHELI_CIFTLERI = ownMethod(
  [
    { alacak: '128', karsilik: '129' },
    { alacak: '138', karsilik: '139' },
  ],
  `VUK md. 323; ${THP_BASIS}: 128, 129, 138 ve 139 hesap açıklamaları.`,
);
const DOUBTFUL = HESAPRISK_SUPHELI_CIFTLERI.value;
/**
 * Shown in messages in place of the real provision or depreciation figure, so a remainder within
 * the tolerance also reads as zero.
 */
const NOTHING = formatTRY(ZERO);
/** VUK md. 323. */
const DOUBTFUL_CLAIMS =
  'Dava veya icra takibindeki alacaklar ile kanuni sınırı aşmayan, protestoya ya da birden fazla yazılı isteme rağmen ödenmeyen alacaklar';

/**
 * Spread last into both rules, so a key set here would override the same key written above it in
 * the rule object.
 */
const OF_DOUBTFUL = {
  basis: HESAPRISK_SUPHELI_CIFTLERI.basis,
  ...structural('hesap açıklamaları'),
  ...guidanceOf('SUPHELI_ALACAKLAR', 'muhasebe'),
  related: [LINKS.balanceSheet, LINKS.taxRisk('SUPHELI_ALACAKLAR')],
};

/**
 * Tests whether a provision exists, not whether it is large enough.
 */
export const SUPHELI_ALACAK_KARSILIGI: HesapRiskRule = {
  code: 'SUPHELI_ALACAK_KARSILIGI',
  name: 'Karşılığı ayrılmamış şüpheli alacak',
  severity: 'ORTA',
  appliesTo: '128 Şüpheli Ticari Alacaklar ve 138 Şüpheli Diğer Alacaklar',
  description:
    'Şüpheli hâle gelen alacağa karşılık ayrılıp ayrılmadığını denetler. Karşılıksız şüpheli alacak, varlıkları ve kârı olduğundan yüksek gösterir.',
  thresholdText:
    'Eşik yok: karşılık hesabı boşken her şüpheli alacak bakiyesi isabet eder (1 TL teknik tolerans).',
  ...OF_DOUBTFUL,
  scope: (line) => DOUBTFUL.some(({ alacak }) => alacak === line.mainCode),
  // Reads from the context and not from the scoped lines, because scope admits only the claim
  // accounts and the provision accounts are needed too.
  evaluate: (context) =>
    applied(
      DOUBTFUL.flatMap(({ alacak, karsilik }) => {
        const claims = linesOf(context, [alacak]).filter(isDebit);
        const provisions = linesOf(context, [karsilik]);
        // The net of a credit balance is negative, hence the sign change. One provision above the
        // tolerance silences the whole pair: 500 on 129 is enough for claims of 100,000 on 128.
        if (sumNet(provisions).neg().gt(TOLERANCE)) return [];
        const toplam = formatTRY(sumNet(claims));
        const options = {
          suggestions: [
            `${DOUBTFUL_CLAIMS} için dönem sonunda karşılık ayırın; şartı taşımayan alacakları şüpheli alacak hesabından çıkarın.`,
          ],
          evidenceCodes: codesOf(provisions),
        };
        // Each claim line gets its own hit with its own balance, while the total and the provision
        // account are shared by the pair. Without debit claims the list is empty and nothing is
        // reported.
        return claims.map((line) =>
          hit(
            line,
            'ORTA',
            `${stands(line)} (şüpheli alacak toplamı ${toplam}) ancak ${karsilik} karşılık hesabında bakiye yok (${NOTHING}); şartı taşıyan alacak (dava, icra ya da küçük alacakta protesto veya yazılı istem) için karşılık ayrılmamış olabilir.`,
            { bakiye: balanceOf(line), toplam, karsilikHesap: karsilik, karsilik: NOTHING },
            options,
          ),
        );
      }),
    ),
};

/**
 * The reverse of the rule above: hits land on the provision lines, and the claims serve as
 * evidence.
 */
export const KARSILIK_FAZLASI: HesapRiskRule = {
  code: 'KARSILIK_FAZLASI',
  name: 'Şüpheli alacağı aşan karşılık',
  severity: 'YUKSEK',
  appliesTo: '129 ve 139 şüpheli alacak karşılıkları',
  description:
    'Ayrılan karşılığın şüpheli alacağı aşıp aşmadığını denetler. Fazla karşılık, tahsil edilen alacağın karşılığının gelir yazılmadığını gösterebilir.',
  thresholdText: 'Eşik yok: şüpheli alacağı 1 TL teknik toleranstan çok aşan karşılık isabet eder.',
  ...OF_DOUBTFUL,
  scope: (line) => DOUBTFUL.some(({ karsilik }) => karsilik === line.mainCode),
  evaluate: (context) =>
    applied(
      DOUBTFUL.flatMap((pair) => {
        const provisions = linesOf(context, [pair.karsilik]).filter(isCredit);
        const claims = linesOf(context, [pair.alacak]);
        // Compares totals of the pair, not single customers. Provisions of 120,000 against claims
        // of 100,000 leave an excess of 20,000; with no claim left, the whole provision is excess.
        const excess = sumCredit(provisions).minus(sumDebit(claims));
        if (!excess.gt(TOLERANCE)) return [];
        // From here these names hold formatted amounts, not account codes as in the table; the
        // code of the claim account is still read from the pair.
        const [karsilik, alacak, fark] = [
          formatTRY(sumCredit(provisions)),
          formatTRY(sumDebit(claims)),
          formatTRY(excess),
        ];
        const options = {
          suggestions: [
            `Fazla karşılığı (${fark}) 644 Konusu Kalmayan Karşılıklar hesabıyla iptal edin veya karşılığı ilgili alacak satırlarıyla eşleştirin.`,
          ],
          evidenceCodes: codesOf(claims),
        };
        return provisions.map((line) =>
          hit(
            line,
            'YUKSEK',
            `${label(line)} ile ayrılan karşılık toplamı ${karsilik}; ${pair.alacak} şüpheli alacak bakiyesini (${alacak}) ${fark} aşıyor. Karşılık şüpheli alacak tutarını aşamaz.`,
            { karsilik, alacakHesap: pair.alacak, alacak, fark, ilgiliHesap: '644' },
            options,
          ),
        );
      }),
    ),
};

/** Land (250), investments in progress (258) and advances don't wear out. */
const HESAPRISK_AMORTISMAN_CIFTLERI = ownMethod(
  [
    { maliyet: ['251', '252', '253', '254', '255', '256'], birikmis: '257', name: 'maddi duran varlıklar' },
    {
      maliyet: ['260', '261', '262', '263', '264', '267'],
      birikmis: '268',
      name: 'maddi olmayan duran varlıklar',
    },
    { maliyet: ['271', '272', '277'], birikmis: '278', name: 'özel tükenmeye tabi varlıklar' },
  ],
  `VUK md. 313–321; ${THP_BASIS}: 25, 26 ve 27 grup açıklamaları.`,
);
/**
 * Derived from the table, so a field added to its rows reaches both functions below without a
 * second declaration.
 */
type AssetPair = (typeof HESAPRISK_AMORTISMAN_CIFTLERI.value)[number];

/**
 * Handles a group whose assets carry no accumulated depreciation. The finding goes to each asset
 * line, since the contra account may have no line to attach it to.
 */
function missingDepreciation(
  { months, closesYear, previousOf }: ScanContext,
  pair: AssetPair,
  costs: ScanLine[],
  evidenceCodes: string[],
) {
  const maliyet = formatTRY(sumDebit(costs));
  const interim = !closesYear;
  // Returns the sentence that explains a lower severity, or an empty string when there is no
  // excuse. The interim case is tested first, so in a part-year trial balance the previous period
  // is not consulted.
  const excuseOf = ({ code }: ScanLine) => {
    if (interim)
      return ` Ara dönem mizanında (${months} ay) amortisman çoğunlukla yıl sonunda ayrıldığı için şiddet düşüktür.`;
    // An account that is absent from the previous period counts as new, just like one whose
    // balance was within the tolerance. Without any previous period to look at there is no excuse,
    // and the severity stays ORTA.
    return previousOf && !previousOf(code)?.net.gt(TOLERANCE)
      ? ' Önceki dönemde bu hesapta bakiye olmadığı için dönem içinde alınan varlık olabilir; şiddet düşüktür.'
      : '';
  };
  // The excuse serves twice: a non-empty text lowers the severity to DUSUK and is also appended to
  // the message, so the two cannot disagree.
  return costs.filter(isDebit).map((line) =>
    hit(
      line,
      excuseOf(line) ? 'DUSUK' : 'ORTA',
      `${label(line)} ${balanceOf(line)}; amortismana tabi ${pair.name} toplamı ${maliyet} olduğu hâlde ${pair.birikmis} Birikmiş Amortismanlar hesabında bakiye yok (${NOTHING}).${excuseOf(line)}`,
      {
        bakiye: balanceOf(line),
        maliyet,
        birikmisHesap: pair.birikmis,
        birikmis: NOTHING,
        ...(interim && { donemAy: `${months} ay` }),
      },
      {
        suggestions: [
          'Amortisman ayırma kayıtlarını ve demirbaş listesini kontrol edin; dönem amortismanı ayrılmadıysa kaydedin.',
        ],
        evidenceCodes,
      },
    ),
  );
}

/**
 * Sorts a group into three outcomes. With a cost of 500,000, accumulated depreciation of 0 is
 * missing, 200,000 gives no hit, and 520,000 exceeds the cost by 20,000. The comparison is made
 * for the group as a whole, so depreciation of one asset account hides its absence on another.
 */
function depreciationHits(context: ScanContext, pair: AssetPair): RuleHit[] {
  const costs = linesOf(context, pair.maliyet);
  const written = linesOf(context, [pair.birikmis]);
  // Both figures are made positive for comparison: cost is the debit total, accumulated
  // depreciation the net with its sign turned.
  const [cost, accumulated] = [sumDebit(costs), sumNet(written).neg()];
  // A group without cost must not enter this branch. If it still holds accumulated depreciation,
  // it falls through to the excess test below, where the whole amount exceeds a cost of zero.
  if (cost.gt(TOLERANCE) && !accumulated.gt(TOLERANCE))
    return missingDepreciation(context, pair, costs, codesOf(written));
  // The tolerance is added to the cost, so a rounding difference does not raise a YUKSEK finding.
  if (!accumulated.gt(cost.plus(TOLERANCE))) return [];
  const evidence = {
    birikmis: formatTRY(accumulated),
    maliyet: formatTRY(cost),
    fark: formatTRY(accumulated.minus(cost)),
  };
  const options = {
    suggestions: [
      'Satılan veya hurdaya ayrılan varlıkların amortismanlarının kapatılıp kapatılmadığını ve maliyeti başka hesapta izlenen varlık olup olmadığını kontrol edin.',
    ],
    evidenceCodes: codesOf(costs),
  };
  // Each credit line of the contra account carries the same group totals; the asset lines appear
  // only as evidence codes.
  return written
    .filter(isCredit)
    .map((line) =>
      hit(
        line,
        'YUKSEK',
        `${label(line)} ile birikmiş amortisman toplamı ${evidence.birikmis}; amortismana tabi ${pair.name} maliyetini (${evidence.maliyet}) ${evidence.fark} aşıyor. Birikmiş amortisman varlık maliyetini aşamaz.`,
        evidence,
        options,
      ),
    );
}

export const AMORTISMAN_TUTARLILIGI: HesapRiskRule = {
  code: 'AMORTISMAN_TUTARLILIGI',
  name: 'Amortisman tutarlılığı',
  severity: 'ORTA',
  appliesTo:
    '25, 26 ve 27 gruplarındaki amortismana tabi varlıklar ile 257, 268 ve 278 (arsa, yapılmakta olan yatırım ve avanslar hariç)',
  description:
    'Amortismana tabi varlıklara amortisman ayrılıp ayrılmadığını ve birikmiş amortismanın maliyeti aşıp aşmadığını denetler.',
  basis: HESAPRISK_AMORTISMAN_CIFTLERI.basis,
  thresholdText:
    'Eşik yok: hiç amortisman yoksa orta (ara dönemde ve yeni varlıkta düşük), amortisman maliyeti aşıyorsa yüksek.',
  ...structural('hesap açıklamaları'),
  treatment: [
    step('Sabit kıymet listesini maliyet ve birikmiş amortisman hesaplarıyla karşılaştırın.', 'muhasebe'),
    step('Eksik veya fazla amortismanın dönem kârına ve matraha etkisini değerlendirin.', 'musavir'),
  ],
  documents: ['Amortisman listesi', 'Alış ve satış faturaları'],
  related: [LINKS.balanceSheet],
  // Both sides are in scope because a hit can land on either: on asset lines when depreciation is
  // missing, on the contra account when it is too high.
  scope: (line) =>
    HESAPRISK_AMORTISMAN_CIFTLERI.value.some(
      ({ maliyet, birikmis }) => line.mainCode === birikmis || isOf(line, maliyet),
    ),
  evaluate: (context) =>
    applied(HESAPRISK_AMORTISMAN_CIFTLERI.value.flatMap((pair) => depreciationHits(context, pair))),
};
