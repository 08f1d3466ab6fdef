/*
 * Works out, for one period of a company, how each derivation node stands and which Turkish text
 * tells the user so. turetmeDugumDurumlari loads the company and period, asks the queue which
 * nodes wait, and passes each node through stateOf, where the first matching check wins. Only when
 * no earlier check has answered does the last stored run count, and stateOfRun translates it.
 * turetmeDurumu wraps the list into the answer of the contract.
 */
import { KAYNAK_GEREKIR, TURETME_GRAFI } from '#shared/beyanname/derivation-graph.ts';
import type { DugumDurumu, turetmeDurum } from '#shared/contracts/beyanname/turetme.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import { TURETME_DUGUMLERI, type TuretmeDugumu } from '#shared/data/derivation-nodes.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { latestRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { donemOf } from '../../db/stores/belge/current-ledger.ts';
import {
  type DerivationRunRow,
  derivedAnalysisId,
  lastDerivationRun,
} from '../../db/stores/beyanname/derivation-runs.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { closedCompanyText, detailOf, type PeriodBooks } from './node.ts';
import { DERIVATION_NODES } from './nodes/index.ts';
import { currentMizan } from './nodes/trial-balance.ts';
import { turetmeKuyruguOf } from './queue/queue.ts';

type State = Omit<DugumDurumu, 'dugum' | 'ad'>;

/**
 * Stands both for a node that never ran and for one whose last run was made from other inputs than
 * today's.
 */
const NOT_YET: State = {
  durum: 'bekliyor',
  metin: 'Henüz türetilmedi; “Yeniden dene” ile başlatabilirsiniz.',
  yenidenDene: true,
};

const turetmeRozetMetni = (dugum: TuretmeDugumu, at: string) =>
  `${TURETME_GRAFI[dugum].rozet} · ${formatDateTime(at)}`;

function derived({ node, finishedAt, startedAt }: DerivationRunRow): State {
  // A run without an end is dated by its start.
  const tarih = finishedAt ?? startedAt;
  const from = node === 'beyanname_babs' ? 'yevmiyeden' : 'mizandan';
  // Only the nodes with this prefix are marked as estimates; `from` is worked out for the others
  // too but not shown.
  const mark = node.startsWith('beyanname_') ? ` · tahmini (${from})` : '';
  return { durum: 'turetildi', metin: turetmeRozetMetni(node, tarih) + mark, tarih };
}

const notDerived = (neden = 'uygulanmaz.'): State => ({
  durum: 'uygulanmaz',
  metin: `Bu dönem için türetilmez: ${neden}`,
  neden,
});

function stateOfRun(run: DerivationRunRow): State {
  const { kalici, kaynakGerekir } = detailOf(run);
  // Null has to become undefined here, because only undefined brings in the default reason of
  // notDerived.
  const neden = run.reason ?? undefined;
  switch (run.status) {
    case 'basarili':
      return derived(run);
    case 'uygulanmaz':
      // One stored status gives two states: a missing source, which the user can supply, or a node
      // that doesn't apply to the period.
      return kaynakGerekir
        ? { durum: 'kaynak_gerekir', metin: `Kaynak gerekir: ${neden ?? 'kaynak hesaplar yok.'}`, neden }
        : notDerived(neden);
    // stateOf answers for queued nodes earlier, so a run that still counts as going on here has
    // nobody working on it.
    case 'suruyor':
      return { durum: 'bekliyor', metin: 'Türetme yarım kaldı; yeniden denenecek.', yenidenDene: true };
    case 'basarisiz':
      return {
        durum: 'turetilemedi',
        metin: `Türetilemedi: ${neden ?? 'neden kayıtlı değil.'}`,
        neden,
        yenidenDene: !kalici,
      };
  }
}

function stateOf(books: PeriodBooks, dugum: TuretmeDugumu, isQueued: boolean): State {
  const { db, company, period } = books;
  if (company.status === 'kapali')
    return { durum: 'turetilemedi', metin: closedCompanyText(company), neden: 'şirket kapalı.' };
  const node = DERIVATION_NODES[dugum];
  if (!node) return { durum: 'uygulanmaz', metin: 'Bu veri kendiliğinden türetilmez.' };
  const fingerprint = node.parmakIzi(books);
  // A null fingerprint means there is nothing to derive from. This comes before the queue check,
  // so even a queued node without its source asks for the source.
  if (fingerprint === null) {
    const neden = node.gerekmez?.(period);
    return neden ? notDerived(neden) : { durum: 'kaynak_gerekir', metin: `Kaynak gerekir: ${node.kaynak}` };
  }
  if (isQueued) return { durum: 'turetiliyor', metin: 'Türetiliyor…' };
  const last = lastDerivationRun(db, company.id, period.id, dugum);
  // Comparisons are also refreshed by what changes their books, without a run of their own.
  const isCurrent = dugum === 'karsilastirma' || last?.inputFingerprint === fingerprint;
  const run = isCurrent ? last : undefined;
  const mizan = dugum === 'analiz' ? currentMizan(books) : undefined;
  // An analysed trial balance counts as derived even without a successful current run, for example
  // when the user started the analysis himself.
  if (mizan?.status === 'analiz_edildi' && run?.status !== 'basarili') {
    const tarih = mizan.updatedAt;
    const isByHand = latestRunRef(db, company.id, period.id) && !derivedAnalysisId(db, company.id, period.id);
    const byHand = isByHand ? ' (elle başlatıldı)' : '';
    return { durum: 'turetildi', metin: turetmeRozetMetni(dugum, tarih) + byHand, tarih };
  }
  return run ? stateOfRun(run) : NOT_YET;
}

/** None of a period that isn't the company's. */
export function turetmeDugumDurumlari(db: Db, companyId: string, periodId: string): DugumDurumu[] {
  const company = getCompany(db, companyId);
  const period = donemOf(db, companyId, periodId);
  if (!company || !period) return [];
  // Without a queue no node counts as waiting.
  const queued = turetmeKuyruguOf(db)?.durum(companyId, periodId).dugumler ?? [];
  return TURETME_DUGUMLERI.map((dugum) => ({
    dugum,
    ad: TURETME_GRAFI[dugum].ad,
    ...stateOf({ db, company, period }, dugum, queued.includes(dugum)),
  }));
}

export const turetmeDurumu = (
  db: Db,
  companyId: string,
  periodId: string,
): ResultOf<typeof turetmeDurum> => ({
  companyId,
  periodId,
  dugumler: turetmeDugumDurumlari(db, companyId, periodId),
  kuyrukta: turetmeKuyruguOf(db)?.durum(companyId, periodId).kuyrukta ?? false,
  kaynakGerekir: [...KAYNAK_GEREKIR],
});
