/*
 * Gathers the rule checks on one page, with a card for each that shows its open findings and leads
 * to its own screen. The counts come from a single query for the finding scope, and KontrollerPage
 * joins them to the fixed card list by source. Both the summary in the header and the badges are
 * worked out from those joined cards. Throughout, a check that hasn't run is kept apart from one
 * that ran and found nothing.
 */
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { type EskiOzet, eskiOzetKaynagi } from '#kit/ozet/eski-ozet.ts';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useRouteClosed } from '../../app/menu/menu-state.ts';
import { useFindingScope } from '../risk-masasi/scope.ts';

/**
 * The source has to equal the sourceType used in the finding counts and in calisanKaynaklar, as
 * this is the only link between a card and its numbers. A source that matches neither would show
 * as not run. The module decides the read permission and the route whether the card is open to the
 * user.
 */
const KONTROL_KARTLARI = [
  {
    kod: 'hesap-risk',
    title: 'Hesap risk taraması',
    description:
      'Mizandaki her hesap ters bakiye, kasa, ortak hesapları ve karşılıklar yönünden puanlanır; teşhisi ve tedavi adımları yazar.',
    route: '/analiz/hesap-risk-taramasi',
    source: 'hesap_risk',
    module: 'analiz',
  },
  {
    kod: 'risk-kurallari',
    title: 'Risk kuralları',
    description:
      'Açıklanabilir risk zinciri, şirketin kendi kuralları ve mizan, mali tablo ile beyanname mutabakatı.',
    route: '/analiz/risk-kurallari',
    source: 'risk_kurali',
    module: 'analiz',
  },
  {
    kod: 'kapanis',
    title: 'Kapanış kontrolleri',
    description:
      'Amortisman, kıdem karşılığı, reeskont, kur değerlemesi, stok sayımı ve dönem ayırıcılar: yapıldı mı, etkisi ne.',
    route: '/analiz/kapanis-kontrol',
    source: 'kapanis',
    module: 'analiz',
  },
  {
    kod: 'uyum-testleri',
    title: 'Uyum testleri',
    description:
      'TTK 376 sermaye kaybı, örtülü sermaye, finansman gider kısıtlaması, kamu ihalesi mali yeterlik ve tecil; hepsi aynı ekrandadır, her sonuçta dayanak ve parametre referansı yazar.',
    route: '/uyum/uyum-testleri',
    source: 'uyum',
    module: 'uyum',
  },
] as const;

/**
 * Chooses among three summaries in a fixed order: no analysis at all, no open finding, and some
 * open findings. The order matters because without an analysis the total is 0 too, and the second
 * case would then report on checks that had nothing to work on.
 */
function kontrollerOzeti(
  analizSayisi: number,
  cards: readonly { title: string; open: number; ran: boolean }[],
): EskiOzet {
  if (!analizSayisi)
    return {
      headline: 'Bu bağlam için analiz yapılmadığından kontroller çalışmadı.',
      attention: [
        'Kontrol sonucu yoksa "bulgu yok" demek değildir; kontroller analizden sonra bulgu üretir.',
      ],
      next: [
        'Veri > Belge yükle ile mizan yükleyin ya da Veri > Kaynaklar ile aktarın; kontroller kendiliğinden çalışır.',
      ],
    };
  const total = cards.reduce((sum, { open }) => sum + open, 0);
  // A check with open findings isn't listed as waiting even if it isn't among those that ran.
  const waiting = cards.filter(({ open, ran }) => !open && !ran).map(({ title }) => `${title}: çalışmadı.`);
  // With a total of 0 the headline still depends on waiting: it claims no findings for the checks
  // as a whole only if each card has run.
  if (!total)
    return {
      headline: waiting.length
        ? 'Çalışan kontrollerden açık bulgu çıkmadı; çalışmayan kontrol var.'
        : 'Kontrollerden açık bulgu çıkmadı.',
      attention: waiting,
      next: ['Yeni mizan ya da belge geldiğinde kontroller kendiliğinden yenilenir.'],
    };
  // Cards with findings come before those that wait. With counts of 3, 0, 0 and 2, where the third
  // hasn't run, the headline says 5, followed by two lines with counts and one for the third; the
  // second isn't mentioned.
  return {
    headline: `Kontrollerden ${total} açık bulgu çıktı; bulgular Risk Masası'nda tek listede.`,
    attention: [
      ...cards.filter(({ open }) => open).map(({ title, open }) => `${title}: ${open} açık bulgu.`),
      ...waiting,
    ],
    next: [
      `Sayısı olan kontrolün kartından ayrıntıya gidin ya da Risk Masası'nda "Ne yapmalı" adımlarını göreve dönüştürün.`,
    ],
  };
}

/** A control that hasn't run has found nothing, which isn't "nothing to find". */
function stateOf({ open, ran }: { open: number; ran: boolean }) {
  // Open findings decide first, so ran matters only at a count of 0.
  if (open) return { tone: 'warning', label: `${open} açık bulgu` } as const;
  return ran
    ? ({ tone: 'success', label: 'Açık bulgu yok' } as const)
    : ({ tone: 'neutral', label: 'Kontrol çalışmadı' } as const);
}

export function KontrollerPage() {
  const { company } = useAppContext();
  const { reasonFor } = usePermission();
  const { isClosed } = useRouteClosed();
  // The scope comes from the same hook as on the Risk Masası screen, so the counts and the list
  // there are asked for the same context.
  const { data: counts, error, refetch } = useApiQuery('bulgu.ozet', useFindingScope());
  // Cards are dropped if the user may not read their module or their route is closed, so the total
  // in the summary covers visible cards only. Until counts arrive, open is 0 and ran is false,
  // which would look like a check that didn't run; the badge and the summary therefore both wait
  // for counts.
  const cards = KONTROL_KARTLARI.filter(
    ({ module, route }) => !reasonFor('read', module) && !isClosed(route),
  ).map((card) => ({
    ...card,
    open: counts?.kaynaklar.find(({ sourceType }) => sourceType === card.source)?.acik ?? 0,
    ran: counts?.calisanKaynaklar.includes(card.source) ?? false,
  }));
  // The final dot of the company name is cut because the sentence adds its own, so a name ending
  // in "Ltd." doesn't give two. The summary shows as loading until counts or an error arrive;
  // after an error without counts it is left out and the notice offers a retry.
  return (
    <div className="grid gap-4">
      <PageHeader
        eyebrow="Risk ve Uyum"
        title="Kontroller"
        description={`Bağlam: ${company?.name.replace(/\.$/, '') ?? 'Tüm şirketler'}. Kural testleri tek giriş sayfasında: hesap risk, risk kuralları, kapanış kontrolleri, uyum testleri (TTK 376 ve örtülü sermaye dahil). Kontroller bulgularını Risk Masası'na yazar.`}
        actions={
          <Button variant="outline" onClick={() => openScreen('/uyum/risk-masasi')}>
            Risk Masası'nı aç
          </Button>
        }
        ozet={
          counts
            ? eskiOzetKaynagi(kontrollerOzeti(counts.analizSayisi, cards), 'kontroller')
            : !error && { yukleniyor: true }
        }
      />
      <QueryErrorNotice error={error} what="Bulgu sayıları" onRetry={() => void refetch()} />
      <div className="grid grid-cols-2 gap-4">
        {cards.map(({ kod, title, description, route, ...card }) => (
          <Card key={kod} title={title} description={description}>
            <div className="flex items-center justify-between">
              <span>{counts && <StatusBadge {...stateOf(card)} />}</span>
              <Button
                size="sm"
                variant="outline"
                aria-label={`${title}: aç`}
                onClick={() => openScreen(route)}
              >
                Aç
              </Button>
            </div>
          </Card>
        ))}
      </div>
    </div>
  );
}
