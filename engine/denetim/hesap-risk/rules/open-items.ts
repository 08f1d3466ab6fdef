// Balances that wait for the account in which they belong.

import { ownMethod } from '#shared/denetim/hesap-risk/scoring.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import { TAX_RISK_DEFS } from '#shared/uyum/tax-risk/definitions.ts';
import {
  applied,
  balanceOf,
  creditOf,
  debitOf,
  GENERAL,
  GENERAL_IN_TEXT,
  guidanceOf,
  type HesapRiskRule,
  hasBalance,
  hit,
  isContra,
  isNamed,
  isOf,
  LINKS,
  type MissingItem,
  notComputable,
  type RuleHit,
  ratioOf,
  stands,
  step,
  sumNet,
  THP_BASIS,
} from '../rule.ts';

/** Without 108: card sales on their way to the bank belong there, and a shop or station always has some. */
const HESAPRISK_DIGER_HESAPLAR = ownMethod(['127', '136', '236', '329', '336', '369', '399', '436']);
/**
 * A fraction, not a percentage: with total assets of 1,000,000 a single line counts from 50,000
 * upwards.
 */
const HESAPRISK_DIGER_HESAP_ESIGI = ownMethod('0.05');
/** Their official names hold "Diğer" for other taxes. */
const TAX_ACCOUNTS = ['368', '370', '371'];

/**
 * Judges each line on its own share of total assets; several small "diğer" lines are not added
 * together, so three lines of 3% each give no hit.
 */
export const DIGER_HESAP_SISKINLIGI: HesapRiskRule = {
  code: 'DIGER_HESAP_SISKINLIGI',
  name: '"Diğer / çeşitli" hesaplarda şişkinlik',
  severity: 'ORTA',
  appliesTo: `1–4 sınıflarında ${HESAPRISK_DIGER_HESAPLAR.value.join(', ')} ve adında "diğer" veya "çeşitli" geçen hesaplar (düzenleyici hesaplar hariç)`,
  description:
    'Toplayıcı "diğer / çeşitli" hesaplarda biriken bakiyenin aktif toplamına oranını denetler. Niteliği açıklanmamış büyük kalemler inceleme ve denetimde ilk sorulan kalemlerdendir.',
  basis: `${THP_BASIS}: "diğer" hesaplar başka hesaplara girmeyen kalemler içindir; büyük tutarlar asıl niteliğine göre sınıflanmalıdır.`,
  thresholdText: `|Bakiye| / aktif toplamı ≥ ${formatPercent(HESAPRISK_DIGER_HESAP_ESIGI.value)}.`,
  ...GENERAL,
  treatment: [
    step('Hesabın kalem bazında dökümünü (karşı taraf, tarih, belge) çıkarın.', 'muhasebe'),
    step(
      'Niteliği belli olan kalemleri asıl hesaplarına (alacak, borç, avans, gider) sınıflayın.',
      'muhasebe',
    ),
    step('Kalan bakiyenin açıklamasını yönetim onayıyla dosyalayın.', 'yonetim'),
  ],
  documents: ['Hesap kalem dökümü', 'Karşı taraf mutabakatları', 'Sınıflama düzeltme kayıtları'],
  related: [LINKS.balanceSheet],
  // A line without a main code fails the class test through the empty fallback. The tax accounts
  // are held back only from the name test, because their names would match it. The pattern holds
  // no Turkish letters, so it finds "Diğer" or "Çeşitli" only if isNamed has folded the name
  // first.
  scope: (line) =>
    /^[1-4]/.test(line.mainCode ?? '') &&
    !isContra(line) &&
    (isOf(line, HESAPRISK_DIGER_HESAPLAR.value) ||
      (!isOf(line, TAX_ACCOUNTS) && isNamed(line, /diger|cesitli/))),
  evaluate({ totals: { aktif } }, lines) {
    // The ratio has no meaning over a zero or negative total, so the rule reports that it could
    // not be computed instead of returning an empty result, which would read as no finding.
    if (!aktif.gt(0))
      return notComputable('Aktif toplamı sıfır veya negatif olduğu için hesabın aktif payı hesaplanamadı.');
    const threshold = HESAPRISK_DIGER_HESAP_ESIGI.value;
    return applied(
      lines.flatMap((line) => {
        // The absolute value lets debit and credit balances be measured alike; classes 3 and 4
        // normally carry a negative net.
        const ratio = ratioOf(line.net.abs(), aktif);
        // A ratio equal to the threshold is a hit, in line with the ≥ of thresholdText.
        if (ratio.lt(threshold)) return [];
        // The surplus is what must leave the account for it to fall back to the threshold, with
        // total assets unchanged. A balance of 80,000 against assets of 1,000,000 has a ratio of
        // 8% and a surplus of 80,000 − 50,000 = 30,000.
        const shown = {
          bakiye: balanceOf(line),
          aktif: formatTRY(aktif),
          oran: formatPercent(ratio),
          esik: formatPercent(threshold),
          fazla: formatTRY(line.net.abs().minus(aktif.times(threshold))),
        };
        return hit(
          line,
          'ORTA',
          `${stands(line)}; aktif toplamına (${shown.aktif}) oranı ${shown.oran} ve "diğer / çeşitli" niteliğindeki bir hesap için genel dikkat eşiği (${shown.esik}) aşılmış.`,
          shown,
          {
            suggestions: [
              `Bakiyenin genel dikkat eşiğinin (${shown.esik}) altına inmesi için yaklaşık ${shown.fazla} tutarın asıl niteliğine uygun hesaplara sınıflanması gerekir.`,
            ],
          },
        );
      }),
    );
  },
};

/**
 * Read from the tax risk definition and not copied, so a change there moves this rule too. The
 * value can be undefined, which evaluate must handle before it compares.
 */
const HESAPRISK_ALINAN_AVANS_ESIGI = {
  def: TAX_RISK_DEFS.SIPARIS_AVANSLARI,
  dikkat: TAX_RISK_DEFS.SIPARIS_AVANSLARI.thresholds.ortaMin,
};
const HESAPRISK_VERILEN_AVANS_ESIGI = ownMethod('0.1');
const ADVICE = guidanceOf('SIPARIS_AVANSLARI', 'muhasebe');

/**
 * One row per account drives the loop in evaluate. The base is a key of the totals, and "as const"
 * keeps it a literal type so that totals[base] type-checks. To add an account, extend scope as
 * well, because evaluate sees scoped lines only.
 */
const ADVANCES = [
  {
    account: '340',
    base: 'kvyk',
    threshold: HESAPRISK_ALINAN_AVANS_ESIGI.dikkat,
    reason: 'Kısa vadeli yabancı kaynaklar toplamı pozitif olmadığı için oran hesaplanamadı.',
    diagnosis: (total: string, base: string, ratio: string, threshold: string) =>
      `340 Alınan Sipariş Avansları toplamı ${total}; kısa vadeli yabancı kaynaklara (${base}) oranı ${ratio} ve Vergi İnceleme Riski dikkat eşiği (${threshold}) aşılmış. Uzun süre kapanmayan avans hasılat erteleme sorusu doğurur.`,
  },
  {
    account: '159',
    base: 'aktif',
    threshold: HESAPRISK_VERILEN_AVANS_ESIGI.value,
    reason: 'Aktif toplamı pozitif olmadığı için oran hesaplanamadı.',
    diagnosis: (total: string, base: string, ratio: string, threshold: string) =>
      `159 Verilen Sipariş Avansları toplamı ${total}; aktif toplamına (${base}) oranı ${ratio} ve genel dikkat eşiği (${threshold}) aşılmış. Teslim alınmamış veya faturası kaydedilmemiş alışlar olabilir.`,
  },
] as const;

/**
 * Measures the total of a main account, unlike the rule above, which measures single lines.
 */
export const SIPARIS_AVANSI_BEKLEYEN: HesapRiskRule = {
  code: 'SIPARIS_AVANSI_BEKLEYEN',
  measures: 'ana_hesap',
  name: 'Bekleyen sipariş avansı',
  severity: 'DUSUK',
  appliesTo:
    '340 Alınan Sipariş Avansları (payda KVYK) ve 159 Verilen Sipariş Avansları (payda aktif toplamı)',
  description:
    'Alınan avansların kısa vadeli yabancı kaynaklara oranını Vergi İnceleme Riski "Alınan Sipariş Avansları" göstergesinin eşiğiyle, verilen avansların aktif payını genel eşikle karşılaştırır. Uzun süre kapanmayan avans hasılatın veya alışın ertelendiği sorusunu doğurur.',
  basis: HESAPRISK_ALINAN_AVANS_ESIGI.def.basis,
  thresholdText: `340 / KVYK ≥ ${formatPercent(HESAPRISK_ALINAN_AVANS_ESIGI.dikkat ?? 0)} (vergi riski göstergesiyle aynı); 159 / aktif ≥ ${formatPercent(HESAPRISK_VERILEN_AVANS_ESIGI.value)}.`,
  thresholdSource: `Vergi İnceleme Riski "${HESAPRISK_ALINAN_AVANS_ESIGI.def.name}" göstergesi ve ${GENERAL_IN_TEXT}.`,
  generalThreshold: true,
  treatment: [
    ...ADVICE.treatment,
    step(
      'Verilen avanslar için satıcılardan mutabakat isteyin; teslim alınmış ancak faturası kaydedilmemiş alışları kayda alın.',
      'muhasebe',
    ),
  ],
  documents: [...ADVICE.documents, 'Satıcı avans mutabakatları'],
  related: [LINKS.taxRisk('SIPARIS_AVANSLARI')],
  scope: (line) => creditOf('340')(line) || debitOf('159')(line),
  // The two accounts are judged independently, so one may give hits while the other ends up among
  // the items that could not be judged.
  evaluate({ totals }, lines) {
    const hits: RuleHit[] = [];
    const unjudged: MissingItem[] = [];
    for (const { account, base, threshold, reason, diagnosis } of ADVANCES) {
      // Lines without a balance are dropped here, so they get neither a hit nor an entry among the
      // unjudged items.
      const open = lines.filter((line) => line.mainCode === account && hasBalance(line));
      // Must come before the division and the comparison below. The open lines are recorded with
      // the reason so that they don't pass as examined, and the loop goes on to the other account.
      if (!totals[base].gt(0) || threshold === undefined) {
        for (const { code } of open) unjudged.push({ code, reason });
        continue;
      }
      // Nets the lines first and takes the absolute value afterwards, so opposite balances within
      // the account offset each other. The credit total of 340 becomes positive this way.
      const total = sumNet(open).abs();
      const ratio = ratioOf(total, totals[base]);
      if (ratio.lt(threshold)) continue;
      // The denominator is stored under its own key, kvyk or aktif, so the evidence tells which
      // total was used.
      const shown = {
        toplam: formatTRY(total),
        [base]: formatTRY(totals[base]),
        oran: formatPercent(ratio),
        esik: formatPercent(threshold),
        kapsam: account,
      };
      const text = diagnosis(shown.toplam, formatTRY(totals[base]), shown.oran, shown.esik);
      // The threshold is tested on the account total, yet each open line gets the hit. Lines of
      // 40,000, 50,000 and 30,000 on 159 make 120,000; against assets of 1,000,000 that is 12%, so
      // all three are hit although none reaches 10% alone.
      for (const line of open) hits.push(hit(line, 'DUSUK', text, shown));
    }
    return applied(hits, unjudged);
  },
};
