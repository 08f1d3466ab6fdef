/*
 * Stores what ties a legal text to the values and screens that rest on it. Suggestions drawn from
 * the bases of the legal parameters are written in the state “oneri”, a decision moves a mapping
 * from one state to another, and a user's own entry is in force at once. Both ways of putting a
 * mapping in force run the scan for impacts in the same call, after the write, since the scan's
 * index is read from the stored mappings that are “gecerli”. The three handlers write through
 * ctx.repo and leave one audit record for a call.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { mevzuatEslemeEkle, mevzuatEslemeKarar } from '#shared/contracts/mevzuat/esleme.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { ESLEME_DURUM_ADLARI, ESLEME_KARAR_KURALLARI } from '#shared/mevzuat/esleme/adlar.ts';
import { type EslemeOnerisi, eslemeOnerileri } from '#shared/mevzuat/esleme/esleme.ts';
import { hedefiCoz } from '#shared/mevzuat/esleme/hedefler.ts';
import { maddeAnahtarindanEtiket } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatEslemeleri } from '../../db/schema/index.ts';
import { listMevzuatEtkileriEslemenin } from '../../db/stores/mevzuat/impacts.ts';
import {
  ekleMevzuatEsleme,
  findMevzuatEsleme,
  kararMevzuatEsleme,
  listMevzuatEslemeleri,
} from '../../db/stores/mevzuat/mappings.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { maddeAnahtariOf } from './article-key.ts';
import { etkiTara } from './impacts.ts';
import { parametreDefteriOku } from './index-of-mappings.ts';
import { askidakileriEsitle } from './suspended.ts';
import { eslemeDto } from './views.ts';

const TABLE = 'mevzuat_eslemeleri';

/** Those that no mapping covers, whatever became of it: what was rejected isn't suggested again. */
export function yazilmamisOneriler(db: Db): EslemeOnerisi[] {
  const { kodlar, adlar, dayanaklar } = parametreDefteriOku(db);
  // The register fills names and bases in one loop and takes its codes from the names, so the
  // fallbacks only serve the types.
  const parameters = kodlar.map((code) => ({
    code,
    name: adlar.get(code) ?? code,
    basis: dayanaklar.get(code) ?? '',
  }));
  return eslemeOnerileri(parameters, listMevzuatEslemeleri(db));
}

/**
 * No scan follows, because a suggestion yields no impact until it is approved. A second run
 * without new bases writes nothing: the rows of the first are by then among the stored mappings.
 */
export function onerileriYaz(ctx: HandlerContext) {
  ctx.requireUser();
  const suggestions = yazilmamisOneriler(ctx.db);
  for (const suggestion of suggestions)
    ekleMevzuatEsleme(
      ctx.repo,
      {
        ...suggestion,
        kaynak: 'oneri',
        durum: 'oneri',
        maddeAnahtari: suggestion.maddeAnahtari ?? '',
      },
      'Dayanak metninden eşleme önerisi',
    );
  const eklenen = suggestions.length;
  // Counted after the loop, so the new rows are in it with the older undecided ones.
  const toplamOneri = listMevzuatEslemeleri(ctx.db, ['oneri']).length;
  auditRecord(ctx, { table: TABLE, id: 'oneri-uret', after: { eklenen, toplamOneri } });
  return {
    eklenen,
    toplamOneri,
    ileti: eklenen
      ? `${eklenen} yeni eşleme önerisi yazıldı. Öneriler “öneri” etiketlidir; onaylayana kadar etki üretmez.`
      : 'Dayanak metinlerinde eşlemeye dönüşmemiş yeni bir atıf bulunamadı.',
  };
}

/**
 * The rule of each decision gives the states it may start from (kimden) and the one it leads to
 * (durum). A rejected mapping, for one, can't be approved.
 */
export function eslemeKarari(
  { eslemeId, surum, karar }: InputOf<typeof mevzuatEslemeKarar>,
  ctx: HandlerContext,
) {
  ctx.requireUser();
  const stored = findById(ctx, mevzuatEslemeleri, eslemeId);
  if (!stored) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Eşleme'));
  const { kimden, durum, ret } = ESLEME_KARAR_KURALLARI[karar];
  if (!kimden.includes(stored.durum))
    throw new ZvError('DOGRULAMA', `${ret} Bu eşlemenin durumu “${ESLEME_DURUM_ADLARI[stored.durum]}”.`);
  const saved = kararMevzuatEsleme(ctx.repo, eslemeId, surum, durum, `Eşleme kararı: ${karar}`);
  auditRecord(ctx, { table: TABLE, id: eslemeId, before: { durum: stored.durum }, after: { durum } });
  // Needed for every decision, not only for one that turns the mapping off: impacts that were
  // closed with it have to open again once it is back in force.
  askidakileriEsitle(ctx.repo, listMevzuatEtkileriEslemenin(ctx.db, eslemeId));
  // Changes that are already recorded concern it, too.
  if (durum === 'gecerli') etkiTara(ctx.repo);
  return eslemeDto(saved, parametreDefteriOku(ctx.db));
}

export function eslemeEkle(input: InputOf<typeof mevzuatEslemeEkle>, ctx: HandlerContext) {
  ctx.requireUser();
  const { belgeTur, belgeNo, hedefTur, hedefKod, gerekce } = input;
  const defter = parametreDefteriOku(ctx.db);
  const maddeAnahtari = maddeAnahtariOf(ctx.db, input);
  // The target is resolved against the known codes, and from here on only target.kod counts, not
  // what was typed: “ AKV_* ” with its blanks is accepted.
  const target = hedefiCoz(hedefTur, hedefKod, defter);
  if (!target.ok) throw fieldError('hedefKod', target.neden);
  const identity = { belgeTur, belgeNo, maddeAnahtari, hedefTur, hedefKod: target.kod };
  // Has to look with the resolved article and target, or another spelling of the same mapping
  // would pass as new. A match in any state refuses the entry, even a rejected one, whose way back
  // is a decision.
  const known = findMevzuatEsleme(ctx.db, identity);
  if (known)
    throw new ZvError(
      'DOGRULAMA',
      `Bu eşleme zaten var (durumu: ${ESLEME_DURUM_ADLARI[known.durum]}). ${
        known.durum === 'gecerli'
          ? 'Yeniden eklemeniz gerekmez.'
          : 'Eşleme tablosundan “Yeniden etkinleştir” ya da “Onayla” ile geçerli yapın.'
      }`,
    );
  const saved = ekleMevzuatEsleme(
    ctx.repo,
    {
      ...identity,
      kaynak: 'kullanici',
      durum: 'gecerli',
      hedefAd: target.ad,
      maddeEtiketi: maddeAnahtarindanEtiket(maddeAnahtari),
      dayanak: `Kullanıcı gerekçesi: ${gerekce}`,
    },
    `Kullanıcı eşlemesi: ${gerekce}`,
  );
  auditRecord(ctx, { table: TABLE, id: saved.id, after: identity, reason: gerekce });
  etkiTara(ctx.repo);
  return eslemeDto(saved, defter);
}
