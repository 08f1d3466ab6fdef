import { mevzuatEtkisiBulgusu } from '#engine/mevzuat/findings/of-legislation.ts';
import { bulgulariYazGuvenli } from '../../bulgu/write.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listMevzuatEtkileri } from '../../db/stores/mevzuat/impacts.ts';

/** An impact is a finding as long as nobody has looked at it. */
export const mevzuatBulgulariniSenkronla = (repo: RepoContext) =>
  bulgulariYazGuvenli(repo, {
    companyId: null,
    periodId: null,
    runId: null,
    restsOn: [],
    unjudged: [],
    sourceType: 'mevzuat_etkisi',
    // All of them: a finding that is left out would count as resolved.
    items: listMevzuatEtkileri(repo.db, ['yeni'], -1).map(mevzuatEtkisiBulgusu),
  });
