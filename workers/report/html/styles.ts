/*
 * Builds the style sheet as one string: the fixed palette goes in as it stands, while the caller's
 * accent passes safeColor first and becomes the variable --vurgu, which the brand line and
 * headings read. On screen the sheet is at most 920px wide, or 1400px once it holds a .genis
 * element. In print one such element turns the whole sheet to the landscape page yatay. The print
 * block has to stay last, since its rules for body and table win over equal ones above by order
 * alone. It repeats .sayfa:has(.genis) because plain .sayfa would lose to the 1400px rule.
 */
import { COLORS, ESTIMATE_MARK_LOOK, safeColor } from '../layout/style.ts';

/**
 * Read once when the module loads; only the accent differs between calls. `warning` holds a fill
 * and a border per level, and the level uyari is styled as .uyari.uyari-seviye because .uyari
 * alone already names the box of all three levels. A cell's depth arrives through --girinti, 0
 * when unset: depth 2 gives 8 + 2 × 14 = 36px on the left. The estimate's mark has a line height
 * of 0, so its larger print doesn't push lines apart. Print shows tfoot as an ordinary row group,
 * because browsers may otherwise repeat the totals at the foot of each page.
 */
const { text, muted, border, headerFill, totalFill, zebra, negative, warning } = COLORS;

/** A sheet of paper on the screen, and the paper itself in print. */
export const styles = (accent: string): string => `
:root { color-scheme: light; --vurgu: ${safeColor(accent)}; }
* { box-sizing: border-box; print-color-adjust: exact; }
body { margin: 0; padding: 16px; background: ${totalFill}; color: ${text}; font: 13px/1.45 "Segoe UI", system-ui, "DejaVu Sans", sans-serif; }
p, ul, dl, figure { margin: 0; }
.sayfa { max-width: 920px; margin: 0 auto; padding: 32px 40px; background: #fff; box-shadow: 0 1px 4px rgb(15 27 40 / 0.16); overflow-wrap: break-word; }
.sayfa:has(.genis) { max-width: 1400px; }
.marka { display: flex; align-items: center; gap: 16px; padding-bottom: 8px; border-bottom: 2px solid var(--vurgu); }
.marka img { max-width: 160px; max-height: 52px; }
.marka.sag img { order: 1; margin-left: auto; }
.marka-ad { color: var(--vurgu); font-size: 20px; font-weight: 700; }
h1 { margin: 12px 0 0; font-size: 23px; line-height: 1.25; }
h2 { margin: 0 0 8px; color: var(--vurgu); font-size: 15px; break-after: avoid; }
.alt-baslik { color: ${muted}; font-size: 14px; }
.kapsam { margin-top: 8px; font-size: 12px; }
.kapsam + .kunye { margin-top: 2px; }
.meta, .kaynak { margin-top: 4px; color: ${muted}; font-size: 11px; white-space: pre-wrap; }
section { margin-top: 24px; }
.tablo-kap { position: relative; overflow-x: auto; }
table { width: 100%; border-collapse: collapse; border-block: 1px solid ${border}; font-size: 12px; }
.genis table { font-size: 11px; }
th, td { padding: 4px 8px; text-align: left; vertical-align: top; }
th { background: ${headerFill}; border-bottom: 1px solid ${border}; font-weight: 600; vertical-align: bottom; }
td { padding-left: calc(8px + var(--girinti, 0) * 14px); border-top: 1px solid ${headerFill}; white-space: pre-line; }
tbody tr:nth-child(even) { background: ${zebra}; }
tfoot td { background: ${totalFill}; border-top: 1px solid ${border}; font-weight: 600; }
th.sag, td.sag { text-align: right; }
.orta { text-align: center; }
.gizli { position: absolute; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%); white-space: nowrap; }
.ozet { display: grid; grid-template-columns: 34% 1fr; font-size: 12px; }
.ozet:not(:empty) { border-top: 1px solid ${headerFill}; }
dt, dd { min-width: 0; margin: 0; padding: 4px 8px; border-bottom: 1px solid ${headerFill}; white-space: pre-line; }
dt { color: ${muted}; }
.sayi { font-variant-numeric: tabular-nums; white-space: nowrap; }
.negatif { color: ${negative}; }
.tahmini, .eksik, .bos { font-style: italic; }
.yaklasik { margin-right: ${ESTIMATE_MARK_LOOK.gap}em; color: ${COLORS.estimate}; font: 700 ${ESTIMATE_MARK_LOOK.scale}em/0 sans-serif; }
.eksik, .bos { color: ${muted}; }
.tahmini span, .kismi span { cursor: help; }
.uyari { margin-top: 16px; padding: 8px 12px; border-left: 4px solid; font-size: 12px; }
.uyari.bilgi { background: ${warning.bilgi.fill}; border-color: ${warning.bilgi.border}; }
.uyari.uyari-seviye { background: ${warning.uyari.fill}; border-color: ${warning.uyari.border}; }
.uyari.kritik { background: ${warning.kritik.fill}; border-color: ${warning.kritik.border}; }
.uyari ul { padding-left: 18px; }
li { margin-top: 2px; white-space: pre-line; }
.paragraf p { white-space: pre-line; }
.gorsel figure { text-align: center; }
.gorsel img { max-width: 100%; }
figcaption { color: ${muted}; font-size: 11px; }
.dipnot h2, .imza h2 { margin-bottom: 4px; color: ${text}; font-size: 12px; }
.dipnot ul { padding: 0; list-style: none; color: ${muted}; font-size: 11px; }
.imza-satir { display: flex; gap: 16px; font-size: 12px; }
.imza-kutu { flex: 1; min-width: 0; padding: 12px; border: 1px solid ${border}; }
.imza-kutu p { display: flex; gap: 4px; margin-top: 12px; }
.imza-cizgi { flex: 1; border-bottom: 1px solid ${muted}; }
.imza-cizgi.kisa { flex: 0 1 96px; }
.imza-alan { height: 56px; }
footer { margin-top: 32px; padding-top: 8px; border-top: 1px solid ${border}; color: ${muted}; font-size: 10.5px; }
footer p { margin-top: 2px; white-space: pre-wrap; }
.alt-bilgi { color: ${text}; }
@page { size: A4; margin: 14mm; }
@page yatay { size: A4 landscape; }
@media print {
  body { padding: 0; background: none; }
  .sayfa, .sayfa:has(.genis) { max-width: none; padding: 0; box-shadow: none; }
  .sayfa:has(.genis) { page: yatay; }
  .tablo-kap { overflow: visible; }
  table { font-size: 8pt; }
  .genis table { font-size: 6.5pt; }
  .genis :is(th, td) { padding-right: 2px; }
  tfoot { display: table-row-group; }
  tr, figure, .uyari, .imza, footer { break-inside: avoid; }
}
`;
