/*
 * Renders the payroll start page: links to the payroll tools, a card on the state of the statutory
 * parameters, and the saved list. The card queries its own data, so the links don't wait for it.
 * From the card the user can go to the ledger to add a missing code.
 */
import { Link } from '@tanstack/react-router';
import { PlusIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { BordroPage, openLedger } from './cerceve/page.tsx';
import { SavedList } from './saved-list.tsx';
import { PAYROLL_CENTER, PAYROLL_TOOLS } from './tools.ts';

function ParameterStatusCard() {
  const { data } = useApiQuery('bordro.parametreDurumu', {});
  // The card stays away until there is data, as zeros shown meanwhile would read as real counts.
  if (!data) return null;
  const { total, present, unverified, missing } = data.summary;
  // Flattens the groups into one list of the codes with status "yok". The group title goes into
  // the React key so that a code listed under two groups doesn't give the same key twice.
  const lacking = data.groups.flatMap(({ title, items }) =>
    items.filter(({ status }) => status === 'yok').map((item) => ({ ...item, key: `${title} ${item.code}` })),
  );
  // The figures come from the server's summary, while the buttons come from the items themselves.
  // A button opens the ledger with its code and the flag for a new entry, and needs the create
  // permission.
  return (
    <Card
      title="Yasal parametre durumu"
      description="Bordro hesaplarının kullandığı oran, tavan ve tutarların bugün Parametreler defterindeki durumu."
    >
      <div className="grid @2xl:grid-cols-3 gap-3">
        <KpiCard title="Defterde olan" value={exactCount(present)} subtitle={`${total} koddan`} />
        <KpiCard title="Onay bekleyen (Doğrulanmalı)" value={exactCount(unverified)} />
        <KpiCard title="Defterde olmayan" value={exactCount(missing)} />
      </div>
      {unverified > 0 && (
        <Notice tone="warning">
          Yerleşik başlangıç listesiyle gelen parametreler <strong>Doğrulanmalı</strong> durumundadır;
          hesaplar çalışır ama sonuçlar "Doğrulanmalı" rozeti taşır. Parametreler ekranında dayanağıyla
          karşılaştırıp başka bir yetkiliye onaylatın.
        </Notice>
      )}
      {lacking.length > 0 && (
        <div className="flex flex-wrap gap-2">
          <p className="w-full text-sm">Defterde olmayan kodlar (ilgili hesap bu değer olmadan yapılmaz):</p>
          {lacking.map(({ key, code, label }) => (
            <ActionButton
              key={key}
              variant="outline"
              size="sm"
              permission="create"
              module="uyum"
              title={label}
              onClick={() => openLedger({ kod: code, yeni: 'evet' })}
            >
              <PlusIcon />
              <code>{code}</code>
            </ActionButton>
          ))}
        </div>
      )}
    </Card>
  );
}

export function PayrollCenterPage() {
  // The links are built from the tools table, so a tool added there shows up here without a
  // change. Paths serve as keys and must differ from one another.
  return (
    <BordroPage {...PAYROLL_CENTER}>
      <section aria-label="Araçlar" className="grid grid-cols-[repeat(auto-fill,minmax(15rem,1fr))] gap-3">
        {Object.values(PAYROLL_TOOLS).map(({ path, title, description, icon: Icon }) => (
          <Link
            key={path}
            to={path}
            className="grid content-start gap-1 rounded-lg border bg-surface p-3 shadow-raised hover:border-accent"
          >
            <span className="flex items-center gap-2 font-semibold">
              <Icon aria-hidden className="size-4 text-accent" />
              {title}
            </span>
            <span className="text-muted text-sm">{description}</span>
          </Link>
        ))}
      </section>
      <ParameterStatusCard />
      <SavedList />
    </BordroPage>
  );
}
