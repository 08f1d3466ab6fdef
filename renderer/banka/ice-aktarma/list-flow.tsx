/*
 * Asks which kind of bank list is being uploaded and mounts the wizard for it. Limit, DBS and
 * letter of credit lists go straight to a wizard from LIST_WIZARDS, while a payment plan first
 * needs the loan whose instalments it replaces. Each wizard reports its end through onFinish.
 */
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { Notice } from '#kit/form/notice.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { isInstallmentProduct, productTitle } from '#shared/banka/kredi/product.ts';
import { IMPORT_KIND_LABELS, IMPORT_KINDS } from '#shared/banka/liste/vocabulary.ts';
import type { BelgeAkisiProps } from '../../veri/belge-yukle/flows.tsx';
import { joined, useBankNames } from '../frame/lookups.ts';
import { LIST_WIZARDS } from './import-button.tsx';
import { PlanImportWizard } from './plan-wizard.tsx';
import { FieldGrid } from './steps.tsx';

/** A bank's list on the upload screen: the user says first which list it is. */
export function BankaListesiAkisi({ companyId, onFinish }: BelgeAkisiProps) {
  const [chosen, setChosen] = useState('');
  const [productId, setProductId] = useState('');
  const { name } = useBankNames();
  const kind = chosenOf(IMPORT_KINDS, chosen);
  // The query runs for a plan alone. Until it answers, loans is undefined rather than empty, so
  // the notice about having no instalment loan waits for a real answer of length 0.
  const loans = useApiQuery(
    'products.list',
    { companyId, status: 'aktif' },
    { enabled: kind === 'plan' },
  ).data?.filter(isInstallmentProduct);
  // Looked up afresh on every render, so the plan wizard gets the loan as last fetched and
  // disappears if the loan leaves the list.
  const product = loans?.find(({ id }) => id === productId);
  // A plan is kept out because its wizard takes a product instead of a company.
  const Wizard = kind && kind !== 'plan' && LIST_WIZARDS[kind];
  return (
    <div className="grid grid-cols-1 gap-4">
      <FieldGrid>
        <SelectField
          required
          label="Listenin türü"
          emptyLabel="Seçin"
          options={labelOptions(IMPORT_KIND_LABELS)}
          value={chosen}
          onChange={setChosen}
        />
        {kind === 'plan' && (
          <SelectField
            required
            className="col-span-2"
            label="Kredi"
            emptyLabel="Seçin"
            options={(loans ?? []).map((loan) => ({
              value: loan.id,
              label: joined(name(loan.bankId), productTitle(loan)),
            }))}
            value={productId}
            onChange={setProductId}
          />
        )}
      </FieldGrid>
      {Wizard && <Wizard companyId={companyId} onDone={onFinish} />}
      {kind === 'plan' && loans?.length === 0 && (
        <Notice>Şirketin taksitli kredisi yok. Önce Ürün Bazlı Riskler ekranında krediyi ekleyin.</Notice>
      )}
      {kind === 'plan' && product && <PlanImportWizard product={product} onDone={onFinish} />}
    </div>
  );
}
