/*
 * Condenses a saved reconciliation into an executive summary of findings and next steps.
 * Differences between list and ledger come first, then the comparison with the VAT declaration,
 * then the first warning. Findings and steps are both mapped from the same filtered lists, so a
 * difference that is reported has its step in the same order.
 */
import { MUTABAKAT_REPORT_CODE } from '../../rapor/codes.ts';
import { buildExecutiveSummary } from '../../rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '../../rapor/degerlendirme/items.ts';
import {
  type AttentionItem,
  type ExecutiveSummary,
  MALI_MUSAVIR,
} from '../../rapor/degerlendirme/summary.ts';
import { formatInteger, formatMoney } from '../../text/display.ts';
import { type FigureDto, fromFigureDto } from '../../wire/figure-dto.ts';
import { daysOf, type SavedReconciliation } from './report.ts';

/**
 * The references repeat names used in the report: here the sheet name of the documents table,
 * whose heading also carries a count, and below it the heading of the declaration section. Rename
 * them together.
 */
const ROWS = hedef('/uyum/mutabakat', { referans: 'Farklı belgeler' });
const DECLARATIONS = hedef('/uyum/beyanname-analizi', { referans: 'KDV beyanıyla karşılaştırma' });

/**
 * `Number(null)` is 0, so a missing value passes for zero here. Where that matters, null has to be
 * handled first.
 */
const isNotZero = ({ value }: FigureDto) => Number(value) !== 0;

/**
 * Gives one item at most: none where the comparison doesn't apply or the difference is zero.
 */
function declarationItems({ uygulanir, fark }: SavedReconciliation['result']['beyan']): AttentionItem[] {
  if (!uygulanir) return [];
  // Must come before `isNotZero`, which would take the missing difference for none and hide that
  // nothing could be compared.
  if (fark.value === null)
    return [
      maddeOlustur('orta', kisalt(`Beyanla karşılaştırılamadı: ${fark.note}`), {
        hedef: DECLARATIONS,
        zorunlu: true,
      }),
    ];
  // An estimated base changes the wording and lowers the priority: a difference of 1,200 is 'orta'
  // against an estimate, otherwise 'yuksek'.
  const isEstimate = fark.status === 'tahmini';
  const text = `Fatura matrahı ile ${isEstimate ? 'tahmini' : 'beyan edilen'} matrah arasında ${formatMoney(fark.value)} fark var.`;
  const options = { hedef: DECLARATIONS, etki: fromFigureDto(fark), sorumlu: MALI_MUSAVIR };
  return isNotZero(fark) ? [maddeOlustur(isEstimate ? 'orta' : 'yuksek', text, options)] : [];
}

export function mutabakatOzeti({ companyName, result }: SavedReconciliation): ExecutiveSummary {
  const { ozet, beyan, dosya, hesapOneki, uyarilar } = result;
  // Each entry holds priority, count, the words after the count, and the step to take. Counts of
  // 3, 0 and 2 leave two entries, and so two findings and two steps.
  const differences = (
    [
      [
        'yuksek',
        ozet.yalnizFaturaSayisi,
        'fatura muavinde bulunamadı.',
        'Yalnız listede olan faturaların deftere kaydedilip kaydedilmediğini kontrol edin.',
      ],
      [
        'orta',
        ozet.kismiSayisi,
        'belgenin tutarı listede ve muavinde farklı.',
        'Tutarı farklı belgeleri asıllarıyla karşılaştırın; gerekiyorsa karşı tarafa mektup gönderin.',
      ],
      [
        'orta',
        ozet.yalnizMuavinSayisi,
        'muavin hareketinin listede faturası yok.',
        'Yalnız muavinde olan hareketlerin dayanak belgesini bulun.',
      ],
    ] as const
  ).filter(([, count]) => isNotZero(count));
  const declared = declarationItems(beyan);
  return buildExecutiveSummary({
    kod: MUTABAKAT_REPORT_CODE,
    konu: 'e-Fatura mutabakatı',
    yargiEk: `${formatInteger(ozet.tamSayisi.value)} belge eşleşti; toplam fark ${formatMoney(ozet.toplamFark.value)}.`,
    bulgular: [
      ...differences.map(([priority, { value }, what]) =>
        maddeOlustur(priority, `${formatInteger(value)} ${what}`, { hedef: ROWS, sorumlu: MALI_MUSAVIR }),
      ),
      ...declared,
      ...uyarilar.slice(0, 1).map((warning) => maddeOlustur('orta', kisalt(warning), { zorunlu: true })),
    ],
    yol: [
      ...differences.map(([, , , step]) => adimOlustur(step, { hedef: ROWS, sorumlu: MALI_MUSAVIR })),
      ...declared.map(() =>
        adimOlustur('Aylık matrahları KDV beyannameleriyle karşılaştırın.', {
          hedef: DECLARATIONS,
          sorumlu: MALI_MUSAVIR,
        }),
      ),
    ],
    dayanak: ['e-Fatura / e-Arşiv listesi ile muavin karşılaştırması'],
    kapsam: `${companyName}; ${dosya.fileName}, ${hesapOneki} hesapları, ${daysOf(result)}.`,
  });
}
