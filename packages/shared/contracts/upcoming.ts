import type { ProcedureContract } from './define.ts';
import { gorevDonustur } from './gorev.ts';
import { statementRulesPreview, statementRulesSave, statementRulesSetStatus } from './statement-rules.ts';
import { argeIndDonemKaydet } from './supports/arge-donem.ts';
import { argeIndMerkezKaydet } from './supports/arge-merkez.ts';
import { destekDestekKaydet } from './supports/destek-destek.ts';
import { destekKatalogEkKaydet } from './supports/destek-katalog.ts';
import { destekSurumKaydet } from './supports/destek-surum.ts';
import { tahsilatSozuEkle } from './tahsilat-sozu.ts';
import { vergiHesapOneriler } from './vergi-hesap.ts';

/** Contracts without a handler so far. Each moves to the registry with the service that binds it. */
export const upcomingContracts: readonly ProcedureContract[] = [
  gorevDonustur,
  statementRulesSave,
  statementRulesSetStatus,
  statementRulesPreview,
  tahsilatSozuEkle,
  vergiHesapOneriler,
  destekSurumKaydet,
  destekDestekKaydet,
  destekKatalogEkKaydet,
  argeIndMerkezKaydet,
  argeIndDonemKaydet,
];
