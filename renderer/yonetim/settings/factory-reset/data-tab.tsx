/*
 * Shows the reset card in every case, and above it the data source links only when their route is
 * registered.
 */
import { findRoute } from '#renderer/app/routes/registry.ts';
import { CardColumns } from '../card-columns.tsx';
import { VeriAyarlariKarti } from '../link-cards.tsx';
import { FabrikaSifirlaKarti } from './reset-card.tsx';

export function DataTab() {
  return (
    <CardColumns>
      {findRoute('/veri/kaynaklar') && <VeriAyarlariKarti />}
      <FabrikaSifirlaKarti />
    </CardColumns>
  );
}
