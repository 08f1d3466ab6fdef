import { type OrnekGorunum, ornekGorunum } from '#shared/contracts/ornek.ts';
import type { OrnekEkran } from '#shared/ornek/screens.ts';
import type { Router } from '../router/router.ts';
import { fiksturYok } from './views.ts';

/** What the sample company has no records of. */
const EKSIK_KAYITLAR: Readonly<Partial<Record<OrnekEkran, string>>> = {
  'banka-risk': 'banka, limit ve ürün kaydı',
  cekler: 'çek kaydı',
  'musteri-dosyasi': 'müşteri dosyası kaydı',
  'gunluk-finans': 'günlük bakiye ve ödeme kaydı',
};

export function registerOrnekService(router: Router): void {
  router.handle(ornekGorunum, ({ ekran }) => ornekOf(ekran));
}

/** How a screen looks with the sample company; none for a screen without a view. */
export function ornekOf(ekran: OrnekEkran): OrnekGorunum | null {
  const eksik = EKSIK_KAYITLAR[ekran];
  return eksik ? fiksturYok(ekran, eksik) : null;
}
