import type { KlasorTaramasi } from '#shared/contracts/kaynak/klasor.ts';
import { zirveDegerlendirmesi } from '#shared/kaynak/klasor/degerlendirme.ts';
import type { HandlerContext } from '../../router/context.ts';
import { companiesByTaxNo } from '../kunye/company-card.ts';
import { firmsOf, type Tarama } from './scans.ts';

const MOST_PROBLEM_FILES = 500;

export function taramaDto(scan: Tarama, ctx: HandlerContext): KlasorTaramasi {
  const {
    scanId,
    klasorAdi,
    secilenKlasorAdi,
    kokNotu,
    gezilenGirdi,
    sinirAsildi,
    sinirNedeni,
    taramaSureMs,
    onbellektenGelen,
  } = scan;
  const files = scan.dosyalar.map(({ id, yol, tur, boyutBayt }) => {
    const { durum = 'bekliyor', neden = null } = scan.ozetler.get(id) ?? {};
    return { id, yol, tur, boyutBayt, durum, neden };
  });
  const {
    okundu = [],
    okunamadi = [],
    atlandi = [],
    bekliyor = [],
  } = Object.groupBy(files, ({ durum }) => durum);
  const { mdf = [], bak = [], yed = [] } = Object.groupBy(files, ({ tur }) => tur);
  const companies = companiesByTaxNo(ctx);
  const facts = {
    adayDosya: files.length,
    okunan: okundu.length,
    okunamayan: okunamadi.length,
    bekleyen: bekliyor.length,
    sinirAsildi,
    yasakSutunSayisi: [...scan.ozetler.values()].reduce((sum, ozet) => sum + ozet.yasakSutunSayisi, 0),
    firmalar: firmsOf(scan).map((firma) => {
      const company = companies.get(firma.vkn);
      return {
        ...firma,
        kayitli: company && company.status !== 'arsiv' ? { companyId: company.id, ad: company.name } : null,
      };
    }),
  };
  return {
    scanId,
    klasorAdi,
    secilenKlasorAdi,
    kokNotu,
    gezilenGirdi,
    sinirNedeni,
    taramaSureMs,
    onbellektenGelen,
    ...facts,
    atlanan: atlandi.length,
    turSayilari: { mdf: mdf.length, bak: bak.length, yed: yed.length },
    toplamBayt: files.reduce((sum, { boyutBayt }) => sum + boyutBayt, 0),
    sorunluDosyalar: files.filter(({ durum }) => durum !== 'okundu').slice(0, MOST_PROBLEM_FILES),
    degerlendirme: zirveDegerlendirmesi({ ...facts, okunamayan: okunamadi.length + atlandi.length }),
  };
}
