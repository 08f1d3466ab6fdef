import { kaynakListe } from '#shared/contracts/kaynak.ts';
import { listDataSources } from '../../db/stores/sources/data-sources.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { sourceDto } from './source.ts';

export function registerSourceHandlers({ router }: KaynakRuntime): void {
  router.handle(kaynakListe, (filter, { db }) =>
    listDataSources(db, filter).map((row) => sourceDto(db, row)),
  );
}
