// Impacts of a change that was judged irrelevant, or of a mapping that is switched off: closed as long as that holds.
import { ETKI_ACIK_DURUMLAR } from '#shared/mevzuat/esleme/adlar.ts';
import { findById, type RepoContext } from '../../db/history/save.ts';
import { mevzuatDegisiklikKartlari, mevzuatEslemeleri } from '../../db/schema/index.ts';
import type { MevzuatKarti } from '../../db/stores/mevzuat/cards.ts';
import {
  guncelleMevzuatEtki,
  listMevzuatEtkileriKartin,
  type MevzuatEtkisi,
} from '../../db/stores/mevzuat/impacts.ts';
import { mevzuatBulgulariniSenkronla } from './findings.ts';
import { kartIcinEtki } from './impacts.ts';
import { eslemeIndeksiKur } from './index-of-mappings.ts';

const isSuspended = (repo: RepoContext, { eslemeId, kaynakTuru, kaynakKimligi }: MevzuatEtkisi): boolean =>
  findById(repo, mevzuatEslemeleri, eslemeId)?.durum !== 'gecerli' ||
  (kaynakTuru === 'kart' &&
    findById(repo, mevzuatDegisiklikKartlari, kaynakKimligi)?.incelemeDurumu === 'ilgisiz');

/** What a user decided about an impact himself stays. */
export function askidakileriEsitle(repo: RepoContext, impacts: readonly MevzuatEtkisi[]): void {
  for (const impact of impacts) {
    const { version, durum, askidakiDurum } = impact;
    const suspended = isSuspended(repo, impact);
    if (suspended && ETKI_ACIK_DURUMLAR.includes(durum))
      guncelleMevzuatEtki(
        repo,
        impact,
        version,
        { durum: 'ilgisiz', askidakiDurum: durum },
        'Değişiklik ilgisiz sayıldı ya da eşleme kapatıldı',
      );
    else if (!suspended && askidakiDurum)
      guncelleMevzuatEtki(
        repo,
        impact,
        version,
        { durum: askidakiDurum },
        'Değişiklik ya da eşleme yeniden geçerli',
      );
  }
  mevzuatBulgulariniSenkronla(repo);
}

/** A user has judged the card of a change anew. */
export function kartEtkileriniEsitle(repo: RepoContext, card: MevzuatKarti): void {
  // One that was irrelevant when its mapping was made has no impact yet.
  kartIcinEtki(repo, eslemeIndeksiKur(repo.db), card);
  askidakileriEsitle(repo, listMevzuatEtkileriKartin(repo.db, card.id));
}
