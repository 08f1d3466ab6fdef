/*
 * Builds the status of the legislation store from the stored records: counts, the last check, the
 * state of each source and the latest gazette issue. It writes nothing and makes no request. The
 * time and the network state come in as arguments, so the screen passes the live network state
 * while reports pass a fixed one. Missing records become null or an explicit "not tried" state.
 */
import type { MevzuatDurumDto } from '#shared/contracts/mevzuat/depo.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { GAZETE_OGE_TUR_ADLARI, isGazeteOgeTuru } from '#shared/mevzuat/gazete/belge/turler.ts';
import { mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { ayiklaFihrist } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import { KAYNAKLAR, type KaynakDurumu } from '#shared/mevzuat/kaynak/kaynaklar.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatGazeteSayilari } from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { mevzuatDepoOzeti } from '../../db/stores/mevzuat/depo/store-summary.ts';
import { okuKaynakDurumlari } from '../kaynak/source-states.ts';
import { okuAyar, okuDenetimDurumu } from '../tarama/state.ts';

/**
 * Caps the headings copied into the status. ogeSayisi is the stored count of the issue, so it can
 * be larger than the list.
 */
const SHOWN_HEADINGS = 30;

/** Whether today's gazette was looked through: before that, nothing found means nothing. */
export function bugunDenetlendi(db: Db, now: Date): boolean {
  // Compares local calendar days, not hours: a success at 23:50 doesn't count any more at 00:10. A
  // check that never succeeded gives false.
  const succeeded = okuDenetimDurumu(db)?.basariliZaman;
  return succeeded ? localDateIso(new Date(succeeded)) === localDateIso(now) : false;
}

/** What the legislation store holds, how current it is and how its sources answer. */
export function mevzuatDurumDto(db: Db, now: Date, agAcik: boolean): MevzuatDurumDto {
  // turBazinda is split off because its rows still need a display name; the other counts pass
  // through unchanged.
  const { turBazinda, ...counts } = mevzuatDepoOzeti(db);
  const { kip, saat, surum: ayarSurumu } = okuAyar(db);
  const check = okuDenetimDurumu(db);
  const attempts = okuKaynakDurumlari(db);
  const succeeded = check?.basariliZaman ?? null;
  return {
    ozet: {
      ...counts,
      turBazinda: turBazinda.map(({ tur, adet }) => ({ tur, turAdi: mevzuatTurAdi(tur), adet })),
    },
    denetim: {
      kip,
      saat,
      ayarSurumu,
      sonDenetimZamani: check?.zaman ?? null,
      sonBasariliZamani: succeeded,
      sonDurum: check?.durum ?? null,
      sonIleti: check?.ileti ?? null,
      bugunDenetlendi: bugunDenetlendi(db, now),
    },
    kaynaklar: KAYNAKLAR.map((source) => {
      // A source without a record has no entry here, which stateOf reports as not tried. With the
      // network off, that state hides the last result, but its time and message stay.
      const last = attempts[source.kod];
      return {
        ...source,
        durum: agAcik ? stateOf(last) : 'ag_kapali',
        sonDeneme: last?.at ?? null,
        ileti: last?.ileti ?? null,
      };
    }),
    sonGazete: sonGazete(db),
    agAcik,
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}

const stateOf = (last: KaynakDurumu | undefined) => (last ? (last.ok ? 'hazir' : 'hata') : 'denenmedi');

function sonGazete(db: Db): MevzuatDurumDto['sonGazete'] {
  const [issue] = listMevzuatGazeteSayilari(db, 1);
  if (!issue) return null;
  const { tarih, sayi, mukerrer, ogeSayisi, erisimTarihi, fihristJson } = issue;
  return {
    tarih,
    sayi,
    ogeSayisi,
    erisimTarihi,
    mukerrer: mukerrer > 0,
    ogeler: ayiklaFihrist(fihristJson)
      .slice(0, SHOWN_HEADINGS)
      .map(({ bolum, altBaslik, tur, baslik, kanunNo }) => ({
        bolum,
        altBaslik,
        tur,
        baslik,
        kanunNo,
        turAdi: isGazeteOgeTuru(tur) ? GAZETE_OGE_TUR_ADLARI[tur] : tur,
      })),
  };
}
