// The ordinary base and the minimum tax (KVK md. 32/C), as the year and its provisional periods share them.
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { carpim, enCok, fark, sifirAlti } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import { tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { KV_KODLARI } from '../parameter-codes.ts';

export interface Kazanc {
  kar: Decimal;
  kkeg: Decimal;
  /** Exemptions that lower the minimum tax's base too, and those that don't. */
  dusulebilir: Decimal;
  dusulemeyen: Decimal;
  zarar: Decimal;
}

export const matrahOf = ({ kar, kkeg, dusulebilir, dusulemeyen, zarar }: Kazanc): Decimal =>
  sifirAlti(kar.plus(kkeg).minus(dusulebilir).minus(dusulemeyen).minus(zarar));

export const matrahAdimi = (k: Kazanc): string =>
  `Matrah = ticari kâr ${tlMetni(k.kar)} + KKEG ${tlMetni(k.kkeg)} − istisna ve indirimler ${tlMetni(k.dusulebilir.plus(k.dusulemeyen))} − geçmiş yıl zararları ${tlMetni(k.zarar)} = ${tlMetni(matrahOf(k))} (eksi çıkarsa sıfır).`;

interface AsgariGirdisi {
  kazanc: Kazanc;
  /** What the minimum is compared with. */
  normalVergi: Decimal | null;
  /** Forgone by reduced rates and by certificates from before the rule. */
  alinmayan?: Decimal | null;
  ilkHesapDonemleri: boolean;
  date?: string;
  /** Stands before each step. */
  prefix?: string;
}

export interface AsgariSonucu {
  matrah: Decimal | null;
  asgari: Decimal | null;
  odenecek: Decimal | null;
  /** What is due if past losses don't lower the minimum tax, which is disputed. */
  zararDusulmezse?: Decimal | null;
  baglayici: boolean;
  source?: SourceRef;
  /** Why the minimum tax doesn't apply. */
  note?: string;
}

export function asgariVergi(h: VergiHesap, girdi: AsgariGirdisi): AsgariSonucu {
  const { kazanc, normalVergi, alinmayan = ZERO, ilkHesapDonemleri, date, prefix = '' } = girdi;
  const note = ilkHesapDonemleri
    ? 'İlk hesap dönemlerindeki kurumlara asgari kurumlar vergisi uygulanmaz (KVK md. 32/C-5).'
    : h.p.yururlukOncesi(KV_KODLARI.asgariOran, date) &&
      'Asgari kurumlar vergisi bu dönemde henüz yürürlükte değil.';
  if (note) {
    h.adim(prefix + note);
    return { matrah: null, asgari: ZERO, odenecek: normalVergi, baglayici: false, note };
  }
  const oran = h.p.sayi(KV_KODLARI.asgariOran, 'Yurt içi asgari kurumlar vergisi oranı', date);
  const minimumOn = (base: Decimal) => sifirAlti(fark(carpim(base, oran?.value), alinmayan));
  const matrah = matrahOf({ ...kazanc, dusulemeyen: ZERO });
  const asgari = minimumOn(matrah);
  const odenecek = enCok(normalVergi, asgari);
  h.adim(
    `${prefix}Asgari vergi matrahı = ${tlMetni(kazanc.kar)} + ${tlMetni(kazanc.kkeg)} − düşülebilen istisnalar ${tlMetni(kazanc.dusulebilir)} − geçmiş yıl zararları ${tlMetni(kazanc.zarar)} = ${tlMetni(matrah)}.`,
  );
  h.adim(
    `${prefix}Asgari vergi = ${tlMetni(matrah)} × ${yuzdeMetni(oran?.value)} − alınmayan vergi ${tlMetni(alinmayan)} = ${tlMetni(asgari)}; ${tlMetni(normalVergi)} ile karşılaştırılır, büyüğü alınır: ${tlMetni(odenecek)}.`,
  );
  const withoutLoss = enCok(normalVergi, minimumOn(matrahOf({ ...kazanc, dusulemeyen: ZERO, zarar: ZERO })));
  if (odenecek && withoutLoss?.greaterThan(odenecek))
    h.uyari(
      `${prefix}Geçmiş yıl zararları asgari vergi matrahından da düşüldü. Bunu engelleyen tebliğ hükmünü Danıştay iptal etti; karar kesinleşmemiş olabilir. Zararlar düşülmezse vergi ${tlMetni(withoutLoss)} olur.`,
    );
  const baglayici = Boolean(normalVergi && asgari?.greaterThan(normalVergi));
  return { matrah, asgari, odenecek, zararDusulmezse: withoutLoss, baglayici, source: oran?.source };
}
