/*
 * Pins lowersNoProfit on costs as a user would write them, Turkish letters included, since the
 * function folds its text itself before matching.
 */
import { expect, test } from 'vitest';
import { lowersNoProfit } from './fines.ts';

// Near pairs hold the boundary: in "Kamyon trafik cezası" the word trafik makes the fine public,
// while "Kamyon gecikme cezası" leaves only kamyon, which may stand beside a public debt but
// proves none, so it counts as a contract's.
test.each([
  ['Trafik cezası 34 ABC 12', true],
  ['Kamyon trafik cezası', true],
  ['Tonaj cezası', true],
  ['Aşırı yük cezası', true],
  ['Fatura kesmeme cezası', true],
  ['Gıda denetim cezası', true],
  ['Özel usulsüzlük', true],
  ['Vergi ziyaı', true],
  ['HGS ihlali', true],
  ['Radar cezası', true],
  ['Hatalı park cezası', true],
  ['Emlak vergisi gecikme zammı', true],
  ['Tecil faizi', true],
  ['Vergi dairesi cezası', true],
  ['Ba-Bs cezası', true],
  ['Kurumlar vergisi gecikme faizi', true],
  ['Özel İletişim Vergisi', true],
  ['Telefon faturası ve ÖİV', false],
  ['Vergi ve SGK cezaları', true],
  ['Vergi, Resim, Harç ve Cezalar', false],
  ['Ceza ve Harçlar', false],
  ['Denetim, Tasdik ve Ceza Giderleri', false],
  ['Gecikme zammı ve cezalar', true],
  ['Geç ödeme cezası', false],
  ['Elektrik gecikme zammı', false],
  ['Sözleşme cezası', false],
  ['Kamyon gecikme cezası', false],
  ['Yük hasar cezası', false],
  ['Kredi gecikme faizi', false],
  ['Denetim gecikme faizi', false],
  ['HGS yükleme', false],
  ['Ceza hukuku danışmanlığı', false],
])('“%s” lowers no profit: %s', (text, is) => {
  expect(lowersNoProfit(text)).toBe(is);
});
