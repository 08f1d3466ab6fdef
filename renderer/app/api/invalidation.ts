import type { Query, QueryClient } from '@tanstack/react-query';
import type { OperationName } from '#shared/contracts/registry.ts';
import type { VeriTuru } from '#shared/data/data-kinds.ts';
import { operationOf } from './query-cache.ts';

type Namespace = OperationName extends `${infer Space}.${string}` ? Space : never;

const COMPANY_LISTS = [
  'companies.list',
  'companies.get',
  'companies.deletability',
  'arsiv.liste',
  'veriSagligi.matris',
] as const;
const PERIOD_LISTS = ['periods.list', 'companies.deletability', 'arsiv.liste', 'veriSagligi.matris'] as const;
/** What follows from the sector sets and from the sector on a company's card. */
const SECTOR_READS = ['sektor.veriSetleri', 'sektor.kiyas', 'degerlendirme.getir'] as const;
/** What shows exchange rates. */
export const KUR_READS = [
  'kur.latest',
  'kur.latestAll',
  'kur.list',
  'analiz.kapanisKontrol',
  'degerlendirme.getir',
] as const;

/** The reads that a write makes stale wherever it is called from. */
const STALE_AFTER: Readonly<Partial<Record<OperationName, readonly OperationName[]>>> = {
  'bildirim.close': ['bildirim.list'],
  'bildirim.markRead': ['bildirim.list'],
  'bildirim.sessizSaatlerGuncelle': ['bildirim.tercihler'],
  'bildirim.tercihGuncelle': ['bildirim.tercihler', 'bildirim.list'],
  'bildirim.updateSettings': ['bildirim.settings'],
  'companies.archive': COMPANY_LISTS,
  'companies.bulkArchive': COMPANY_LISTS,
  'companies.bulkDelete': [...COMPANY_LISTS, 'auth.status'],
  'companies.bulkRestore': COMPANY_LISTS,
  'companies.create': [...COMPANY_LISTS, 'auth.status'],
  'companies.kaynaktanGuncelle': [...COMPANY_LISTS, ...SECTOR_READS],
  'companies.restore': COMPANY_LISTS,
  'companies.setStatus': COMPANY_LISTS,
  'companies.sil': [...COMPANY_LISTS, 'auth.status'],
  'companies.veriliSil': [...COMPANY_LISTS, 'auth.status', 'companies.veriliSilTemizlikDurumu'],
  'companies.veriliSilTemizlik': ['companies.veriliSilTemizlikDurumu'],
  'guncelleme.cancel': ['guncelleme.status'],
  'guncelleme.check': ['guncelleme.status', 'bildirim.list'],
  'guncelleme.download': ['guncelleme.status'],
  'guncelleme.updateSettings': ['guncelleme.status'],
  'ikifaktor.confirm': ['bildirim.list'],
  'ikifaktor.disable': ['bildirim.list'],
  'isler.run': ['isler.list', 'system.status'],
  'companies.update': [...COMPANY_LISTS, ...SECTOR_READS],
  'kripto.refresh': ['kripto.latest', 'kripto.liste'],
  'kripto.updateSettings': ['kripto.latest', 'kripto.liste'],
  'kur.manualEntry': KUR_READS,
  'kur.refresh': KUR_READS,
  'kur.updateSettings': KUR_READS,
  'levhaOturum.ac': ['levhaOturum.durum'],
  'levhaOturum.kapat': ['levhaOturum.durum'],
  'levhaOturum.redleriTemizle': ['levhaOturum.durum'],
  'levhaOturum.tabloyuTemizle': ['levhaOturum.durum', 'levhaOturum.tablo'],
  'menu.update': ['menu.get'],
  'mutabakat.dosyaArsivle': ['mutabakat.dosyalar'],
  'mutabakat.dosyaKaydet': ['mutabakat.dosyalar', 'companies.deletability'],
  'periods.bulkArchive': PERIOD_LISTS,
  'periods.bulkDelete': PERIOD_LISTS,
  'periods.bulkRestore': PERIOD_LISTS,
  'periods.create': PERIOD_LISTS,
  'periods.setStatus': PERIOD_LISTS,
  'sektor.naceOnayla': SECTOR_READS,
  'sektor.veriPasifeAl': SECTOR_READS,
  'sektor.veriYukle': SECTOR_READS,
  'settings.updatePalette': ['settings.get'],
  'settings.updateTheme': ['settings.get'],
  'settings.updateUi': ['settings.get'],
  'surum.markSeen': ['surum.whatsNew'],
  'yedek.createNow': ['yedek.status'],
  'zirveKls.levhaOnayla': [...COMPANY_LISTS, 'levhaOturum.durum', 'levhaOturum.tablo'],
};

export const gecersizKilinacaklar = (
  name: OperationName,
  invalidate: readonly OperationName[] = [],
): OperationName[] => [...new Set([...invalidate, ...(STALE_AFTER[name] ?? [])])];

/**
 * The kinds of data on which a namespace's reads depend. One that isn't listed depends on all of them: an answer
 * fetched once too often does less harm than a stale figure.
 */
const KINDS_READ: Readonly<Partial<Record<Namespace, readonly VeriTuru[]>>> = {
  auth: [],
  bildirim: [],
  companies: [],
  denetim: [],
  gecici: [],
  guncelleme: [],
  ikifaktor: [],
  isler: [],
  kripto: [],
  kur: [],
  menu: [],
  periods: [],
  settings: [],
  surum: [],
  system: [],
  users: [],
  yedek: [],
};

export function sorguVeriTurunde(name: string, kinds: readonly unknown[]): boolean {
  const read = new Map<string, readonly unknown[]>(Object.entries(KINDS_READ)).get(
    name.split('.', 1)[0] ?? '',
  );
  return read ? read.some((kind) => kinds.includes(kind)) : kinds.length > 0;
}

interface DataChange {
  companyId: unknown;
  turler: readonly unknown[];
}

function parseVeriDegisti(payload: unknown): DataChange | null {
  if (typeof payload !== 'object' || payload === null || !('turler' in payload)) return null;
  const { turler } = payload;
  return Array.isArray(turler)
    ? { turler, companyId: 'companyId' in payload ? payload.companyId : null }
    : null;
}

/** A query that names no company may show the changed one's figures too. */
function baskaSirketinSorgusu(input: unknown, companyId: unknown): boolean {
  if (!companyId || typeof input !== 'object' || input === null || !('companyId' in input)) return false;
  return Boolean(input.companyId) && input.companyId !== companyId;
}

/** Makes stale what a change of data concerns, everything when the change can't be read; gives the number. */
export function veriDegistiGecersizKil(cache: QueryClient, payload: unknown): number {
  const change = parseVeriDegisti(payload);
  const concerned = {
    predicate: (query: Query) => {
      const name = operationOf(query);
      if (!name || !change) return name !== undefined;
      return (
        sorguVeriTurunde(name, change.turler) && !baskaSirketinSorgusu(query.queryKey[1], change.companyId)
      );
    },
  };
  const { length } = cache.getQueryCache().findAll(concerned);
  void cache.invalidateQueries(concerned);
  return length;
}
