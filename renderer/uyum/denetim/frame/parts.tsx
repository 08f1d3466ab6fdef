/*
 * Collects the small pieces the audit screens share: level badges, score cards, the report button,
 * the disclaimer, titled panels and links to where a missing input is supplied. They hold no state
 * and work from their props, with labels and report titles taken from the shared audit
 * definitions. The links either open another screen or switch to a tab of the audit page.
 */
import type { ReactNode } from 'react';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { NO_COMPANY_REPORT_REASON } from '#renderer/app/context/company-scope.ts';
import { AUDIT_INPUT_META, type AuditInputKind } from '#shared/denetim/audit/inputs.ts';
import {
  AUDIT_DISCLAIMER,
  AUDIT_LEVEL_LABELS,
  AUDIT_REPORT_TITLES,
  type AuditLevel,
  type AuditView,
} from '#shared/denetim/audit/labels.ts';
import type { ViewScore } from '#shared/denetim/audit/result.ts';
import { AUDIT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { type AuditScope, auditReportParams, useOpenTab } from './scope.ts';

/**
 * Needs a tone for every AuditLevel, because LevelBadge indexes it by level.
 */
export const LEVEL_TONE = { yuksek: 'danger', orta: 'warning', dusuk: 'success', eksik: 'neutral' } as const;

export const LevelBadge = ({ level }: { level: AuditLevel }) => (
  <StatusBadge tone={LEVEL_TONE[level]} label={AUDIT_LEVEL_LABELS[level]} />
);

export function ScoreCard({
  title,
  score,
  subtitle,
}: {
  title: string;
  score: ViewScore;
  subtitle?: string;
}) {
  // At level eksik the icon is false, so no badge is drawn. Without a subtitle the card tells how
  // much the score rests on, for instance 7 of 10 scenarios computed.
  return (
    <KpiCard
      title={title}
      value={score.score}
      decimals={1}
      icon={score.level !== 'eksik' && <LevelBadge level={score.level} />}
      subtitle={subtitle ?? `${score.computed} / ${score.total} senaryo hesaplandı.`}
    />
  );
}

/**
 * With rehber set, the guide's title replaces the view's, yet bakis is still passed on in the
 * parameters.
 */
export function DenetimRaporAl({
  scope,
  bakis = 'hepsi',
  rehber = false,
}: {
  scope: AuditScope;
  bakis?: AuditView | 'hepsi';
  rehber?: boolean;
}) {
  return (
    <RaporAlDugmesi
      code={AUDIT_REPORT_CODE}
      params={auditReportParams(scope, bakis, rehber)}
      baslik={AUDIT_REPORT_TITLES[rehber ? 'rehber' : bakis]}
      disabledReason={scope.target.companyId ? null : NO_COMPANY_REPORT_REASON}
    />
  );
}

export const AuditDisclaimer = () => <Disclaimer text={AUDIT_DISCLAIMER} />;

/**
 * Shared by several inputs below, so a changed path or label applies to all of them.
 */
const UPLOAD = { path: '/veri/belge-yukle', label: 'Belge yükle' };
const VDK = { tab: 'vdk', label: 'Denetim riski › VDK' };
const GIB = { tab: 'gib', label: 'Denetim riski › GİB' };

/**
 * The Record type demands a route for each input kind, so a new kind does not compile until it has
 * one. A route has either a path, for a screen elsewhere, or a tab of the audit page.
 */
const AUDIT_INPUT_ROUTES: Readonly<
  Record<AuditInputKind, { label: string } & ({ path: string } | { tab: string })>
> = {
  mizan: UPLOAD,
  onceki_mizan: UPLOAD,
  gelir_tablosu: UPLOAD,
  hareket_toplamlari: { path: '/analiz/veri-kaynaklari', label: 'Kaynaklar' },
  kv_beyanname: { path: '/uyum/beyanname-analizi', label: 'Beyanname Analizi' },
  gecmis_yillar: { path: '/veri/calistirmalar', label: 'Çalıştırmalar' },
  sektor: { path: '/analiz/oranlar', label: 'Oranlar ve Yorumlar' },
  banka_bakiye: { path: '/nakit/bakiye-ve-bloke', label: 'Bakiye ve Bloke' },
  beyan_uyum: VDK,
  banka_pos: VDK,
  iliskili: VDK,
  kdv_beyan: GIB,
  sgk: GIB,
  profil: GIB,
  tedarikci: GIB,
  kurgan_anket: GIB,
  uyum_sartlari: GIB,
  yazi: { tab: 'yazi', label: 'Denetim riski › Yazı geldi' },
};

/** Leads to where the input is supplied. */
export function InputLink({ input }: { input: AuditInputKind }) {
  const openTab = useOpenTab();
  // Whether the route has a path decides the click. A tab is opened with alt set to veri and the
  // input kind as tur, so mizan leads to the upload screen while sgk opens the gib tab with tur
  // sgk.
  const route = AUDIT_INPUT_ROUTES[input];
  return (
    <Button
      variant="link"
      className="h-auto justify-start whitespace-normal p-0 text-left text-xs"
      onClick={() =>
        'path' in route ? openScreen(route.path) : openTab(route.tab, { alt: 'veri', tur: input })
      }
    >
      {AUDIT_INPUT_META[input].label}: {route.label}
    </Button>
  );
}

/**
 * The content-start class keeps the rows at the top when a neighbour in the same grid makes the
 * panel taller.
 */
export function Panel({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid content-start gap-1.5 rounded-md border p-3 text-sm">
      <h4 className="font-medium">{title}</h4>
      {children}
    </section>
  );
}
