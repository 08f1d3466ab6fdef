import { kaynakListe } from '#shared/contracts/kaynak/kaynak.ts';
import { listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { sourceDto } from './source.ts';

export function registerSourceHandlers({ router }: KaynakRuntime): void {
  router.handle(kaynakListe, (filter, { db }) =>
    listDataSources(db, filter).map((row) => sourceDto(db, row)),
  );
}
