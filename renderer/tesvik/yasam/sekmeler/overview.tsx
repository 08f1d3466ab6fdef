/*
 * Lays out the life cycle of one certificate: its stages in order, then the risks beside the next
 * steps. Nothing is calculated here, since YasamDongusu brings the stages, warnings and actions
 * ready made. Overview spreads the same view into three parts, and each declares through Pick
 * which fields it reads. A separate placeholder stands in while no certificate is chosen.
 */
import { classes } from '#kit/classes.ts';
import { CardSection } from '#kit/form/card-section.ts';
import { eachText } from '#kit/messages/each-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { ArrowLink } from '../../../app/links/arrow-link.tsx';
import { StageBadge } from '../stage-badge.tsx';

/** Stands in a tab that shows one certificate, until one is chosen. */
export const PickCertificate = () => (
  <EmptyState
    compact
    title="Önce bir teşvik belgesi seçin"
    description="Bu sekme bir belgeye bağlıdır. Yukarıdaki belge kartlarından birini seçin; belge yoksa Teşvik Belgeleri ve DİİB ekranından belgenizi kaydedin."
    action={<ArrowLink link={{ path: '/tesvik/belgeler' }}>Teşvik Belgeleri ve DİİB</ArrowLink>}
  />
);

/**
 * The current stage is found by its code and marked twice, with a border for the eye and with
 * aria-current for screen readers. A stage that doesn't apply is dimmed but keeps its place, so
 * the third stage is still number 3 when the second is dimmed.
 */
const StageTimeline = ({ stages, current }: Pick<YasamDongusu, 'stages' | 'current'>) => (
  <ol aria-label="Yaşam döngüsü aşamaları" className="grid gap-2 lg:grid-cols-3">
    {stages.map(({ code, name, status, detail, evidence }, index) => (
      <li
        key={code}
        aria-current={code === current ? 'step' : undefined}
        className={classes(
          'grid content-start gap-1 rounded-lg border bg-surface p-3',
          code === current && 'border-accent',
          status === 'uygulanmaz' && 'opacity-60',
        )}
      >
        <div className="flex flex-wrap items-center justify-between gap-2">
          <span className="font-medium">
            {index + 1}. {name}
          </span>
          <StageBadge status={status} />
        </div>
        <p className="text-muted text-sm">{detail}</p>
        {evidence.length > 0 && (
          <ul className="list-disc pl-5 text-muted text-xs">
            {evidence.map(eachText((line, key) => <li key={key}>{line}</li>))}
          </ul>
        )}
      </li>
    ))}
  </ol>
);

/**
 * One code may come with several messages, so the key joins both. A level other than 'risk' is
 * shown as the milder "Dikkat". The text for an empty list must keep its reservation, because it
 * speaks for the records held here and not for those of the Ministry. The note follows in either
 * case.
 */
const Risks = ({ risks, note }: Pick<YasamDongusu, 'risks' | 'note'>) => (
  <CardSection title="Dikkat edilecekler" description="Geri alma riski erken uyarıdır; karar Bakanlığındır.">
    {risks.length ? (
      <ul className="grid gap-2">
        {risks.map(({ code, level, message }) => (
          <li key={`${code} ${message}`} className="flex items-start gap-2">
            <StatusBadge
              {...(level === 'risk'
                ? ({ label: 'Risk', tone: 'danger' } as const)
                : ({ label: 'Dikkat', tone: 'warning' } as const))}
            />
            <span className="min-w-0">{message}</span>
          </li>
        ))}
      </ul>
    ) : (
      <p>
        Kayıtlara göre açık bir risk uyarısı yok. Bu, Bakanlık kayıtlarıyla teyit edildiği anlamına gelmez.
      </p>
    )}
    <p className="text-muted text-sm">{note}</p>
  </CardSection>
);

/**
 * The label is also the key, so labels must differ within one view. The numbering comes from the
 * order of the array.
 */
const NextActions = ({ nextActions }: Pick<YasamDongusu, 'nextActions'>) => (
  <CardSection title="Sizi ne bekliyor" description="Tamamlanmamış aşamaların sonraki adımı.">
    {nextActions.length ? (
      <ol className="grid list-decimal gap-2 pl-5 marker:text-muted">
        {nextActions.map(({ label, detail }) => (
          <li key={label}>
            <span className="font-medium">{label}</span>: {detail}
          </li>
        ))}
      </ol>
    ) : (
      <p>Bekleyen adım yok.</p>
    )}
  </CardSection>
);

/**
 * The two cards stand side by side on wide screens and below each other on narrow ones;
 * items-start lets each keep its own height.
 */
export const Overview = ({ view }: { view: YasamDongusu }) => (
  <div className="grid grid-cols-1 gap-4">
    <StageTimeline {...view} />
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Risks {...view} />
      <NextActions {...view} />
    </div>
  </div>
);
