// Writes a finding for each publication that may have changed a legal value. The values themselves stay as they are.
import { bulguOf, type GazeteKunyesi } from '#engine/mevzuat/findings/of-gazette.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ayiklaFihrist } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import { type IzlenenOge, parametreDayanakEslesmeleri } from '#shared/mevzuat/tarama/parametre-izleme.ts';
import { bulgulariYaz } from '../../bulgu/write.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { savepointIcinde } from '../../db/history/savepoint.ts';
import {
  listMevzuatGazeteSayilari,
  type MevzuatGazeteSayisi,
} from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { listUsableLegalParameters } from '../../db/stores/parametre/legal-parameters.ts';
import type { Emit } from '../../router/context.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';

export interface IzlemeSecenekleri {
  /** false: who asked may not write findings. */
  izinli?: boolean;
  emit?: Emit;
  /** Takes what the user can't use. */
  gunluk?: (line: string) => void;
}

export type IzlemeSonucu =
  | { durum: 'ok'; eslesme: number; yeni: number }
  | { durum: 'atlandi'; neden: string }
  | { durum: 'hata'; hata: string };

const KAPSAM = 'resmi-gazete';
const NOT_ALLOWED =
  'Parametre değişikliği bulgusu yazmak için düzenleme yetkisi gerekir; denetim kaydedildi, bulgu yazılmadı.';
const FAILED = 'Parametre izleme denetimi yapılamadı; ayrıntı günlük dosyasına yazıldı.';

export function parametreDayanakDenetimi(
  repo: RepoContext,
  { ogeler, ...issue }: GazeteKunyesi & { ogeler: readonly IzlenenOge[] },
  { izinli, emit, gunluk }: IzlemeSecenekleri,
): IzlemeSonucu {
  if (izinli === false) return { durum: 'atlandi', neden: NOT_ALLOWED };
  const { db } = repo;
  const run = savepointIcinde(db, 'parametre_izleme', () => {
    const matches = parametreDayanakEslesmeleri(ogeler, listUsableLegalParameters(db));
    const counts = bulgulariYaz(repo, {
      companyId: null,
      periodId: null,
      runId: null,
      restsOn: [],
      unjudged: [],
      sourceType: 'parametre_izleme',
      scopeKey: KAPSAM,
      items: matches.map((match) => bulguOf(issue, match)),
      // What a user closed stays closed, and an issue says nothing of what others found.
      resolveMissing: false,
      reopenResolved: false,
    });
    return { eslesme: matches.length, counts };
  });
  if (!run.ok)
    return {
      durum: 'hata',
      hata: kullaniciIletisi(run.error, FAILED, { gunluk, baglam: 'Parametre izleme' }),
    };
  const { eslesme, counts } = run.value;
  const { created, updated, reopened, resolved } = counts;
  if (created + updated + reopened + resolved)
    veriDegisti({ db, ...(emit && { emit }) }, { companyId: null, periodId: null, turler: ['bulgu'] });
  return { durum: 'ok', eslesme, yeni: created };
}

const NEWEST_ISSUES = 100;

/** Runs the watch over what is stored, where the Gazette isn't read again: today's issues, or the one read last. */
export function kayitliSayilarlaParametreDenetimi(
  repo: RepoContext,
  bugun: string,
  onceki: { tarih: string | null; sayi: number | null },
  secenekler: IzlemeSecenekleri,
): IzlemeSonucu {
  const newest = listMevzuatGazeteSayilari(repo.db, NEWEST_ISSUES);
  const ofDay = newest.filter(({ tarih }) => tarih === bugun);
  const issues = ofDay.length
    ? ofDay
    : newest.filter(({ tarih, sayi }) => tarih === onceki.tarih && sayi === onceki.sayi);
  return denetimleriTopla(issues.map((issue) => () => denetle(repo, issue, secenekler)));
}

export const denetle = (
  repo: RepoContext,
  { tarih, sayi, mukerrer, fihristJson }: MevzuatGazeteSayisi,
  secenekler: IzlemeSecenekleri,
): IzlemeSonucu => {
  const ogeler = ayiklaFihrist(fihristJson).map((oge, index) => ({ ...oge, sira: index + 1 }));
  return parametreDayanakDenetimi(repo, { tarih, sayi, mukerrer, ogeler }, secenekler);
};

/** One outcome for several issues; what isn't allowed or fails for one ends the watch. */
export function denetimleriTopla(runs: readonly (() => IzlemeSonucu)[]): IzlemeSonucu {
  const total = { durum: 'ok' as const, eslesme: 0, yeni: 0 };
  for (const run of runs) {
    const outcome = run();
    if (outcome.durum !== 'ok') return outcome;
    total.eslesme += outcome.eslesme;
    total.yeni += outcome.yeni;
  }
  return total;
}

/** Goes on from a scan's message. */
export function izlemeIletisi(outcome: IzlemeSonucu): string {
  switch (outcome.durum) {
    case 'hata':
      return ` Parametre değişikliği denetimi yapılamadı (${outcome.hata}); Gazete kaydı korundu, denetimi yeniden çalıştırın.`;
    case 'atlandi':
      return ` ${outcome.neden}`;
    case 'ok':
      return outcome.yeni
        ? ` ${outcome.yeni} yeni "Parametre değişmiş olabilir" bulgusu Risk Masası'na yazıldı.`
        : '';
  }
}
