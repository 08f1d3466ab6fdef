/*
 * Answers the request for a sample screen. Three screens are filled from the shared sample
 * analysis, the other four get a view that says which records are lacking.
 */
import { type OrnekGorunum, ornekGorunum } from '#shared/contracts/sirket/ornek.ts';
import type { OrnekEkran } from '#shared/sirket/ornek/screens.ts';
import type { Router } from '../../router/router.ts';
import { genelBakisGorunumu, oranlarGorunumu, saglikGorunumu } from './analysis-views.ts';
import { atlasAnaliz } from './atlas-analysis.ts';
import { fiksturYok } from './views.ts';

export function registerOrnekService(router: Router): void {
  router.handle(ornekGorunum, ({ ekran }) => ornekOf(ekran));
}

/** How a screen looks with the sample company. */
export function ornekOf(ekran: OrnekEkran): OrnekGorunum {
  // There is no default case, so with strict type checks a new screen does not compile until it is
  // handled here. The analysis is asked for inside its cases, so screens without figures do not
  // set it off.
  switch (ekran) {
    case 'oranlar':
      return oranlarGorunumu(atlasAnaliz());
    case 'saglik':
      return saglikGorunumu(atlasAnaliz());
    case 'genel-bakis':
      return genelBakisGorunumu(atlasAnaliz());
    case 'banka-risk':
      return fiksturYok(ekran, 'banka, limit ve ürün kaydı');
    case 'cekler':
      return fiksturYok(ekran, 'çek kaydı');
    case 'musteri-dosyasi':
      return fiksturYok(ekran, 'müşteri dosyası kaydı');
    case 'gunluk-finans':
      return fiksturYok(ekran, 'günlük bakiye ve ödeme kaydı');
  }
}
