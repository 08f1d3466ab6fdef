/*
 * Warns when machines on a certificate's list are already held by active saved results of the same
 * company. Saved machines are indexed by description and day, and the certificate's machines are
 * looked up in that index. While the query has no data the index is empty and nothing is shown.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { fieldOf, type WizardState } from '#kit/wizard/engine/state.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { IstisnaContext } from '#shared/contracts/tesvik/istisna/operations.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { identityKey } from '#shared/text/folding.ts';
import type { MachineRow } from './machine-rows.tsx';

type Certificate = IstisnaContext['certificates'][number];

interface Props {
  companyId: string;
  certificate: Certificate;
  state: WizardState;
  rows: readonly MachineRow[];
  /** The result that is corrected holds its own machines. */
  openedId: string | undefined;
}

/** A certificate fills in all machines of its list: says which of them an earlier purchase was free of VAT for. */
export function BoughtBefore({ companyId, certificate, state, rows, openedId }: Props) {
  const { data } = useApiQuery('istisna.kdvKayitlari', { companyId });
  const keyOf = (description: string, day: string | null) => identityKey(description, day ?? '');
  // The corrected result is left out, or its own machines would count as bought before. If two
  // results hold the same machine, the title of the later one stays.
  const known = new Map(
    (data?.runs ?? [])
      .filter(({ id, status }) => id !== openedId && status === 'aktif')
      .flatMap(({ title, machines }) =>
        machines
          .filter(({ status }) => status === 'aktif')
          .map(({ description, purchaseDate }) => [keyOf(description, purchaseDate), title] as const),
      ),
  );
  const repeated = certificate.machines.flatMap((machine) => {
    const title = known.get(keyOf(machine.description, machine.invoiceDate));
    return title === undefined ? [] : { ...machine, title };
  });
  const { source, override } = fieldOf(state, 'machineAmount');
  // True while the amount still comes from the certificate; once the user overrides it, only the
  // machine rows decide.
  const isWholeList = source?.kind === 'belge' && !override;
  const isListed = repeated.some(({ description, invoiceDate }) =>
    rows.some((row) => keyOf(row.description, row.purchaseDate) === keyOf(description, invoiceDate)),
  );
  // A repeated machine alone is not enough: it must still be part of the amount or of the rows.
  if (!repeated.length || !(isWholeList || isListed)) return null;
  const names = repeated.map(
    ({ description, amountMinor, currency, title }) =>
      `${description} (${formatMoneyMinor(amountMinor, currency)}, “${title}”)`,
  );
  return (
    <Notice tone="warning">
      {`Belgenin makine listesinden doldurulanların bir kısmı daha önce kaydedilen alımlarda da var: ${names.join(', ')}. Yeni bir alım giriyorsanız bunları bedelden ve makine kalemlerinden çıkarın; yoksa istisna iki kez sayılır.`}
    </Notice>
  );
}
