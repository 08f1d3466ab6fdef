/*
 * Shows the building blocks of a page: summary strips, headers, tabs, empty states, notices, error
 * messages, badges, help and cards. Two module-level objects feed the summary strip, one already
 * in its input shape and one converted from an evaluation record first. PageSamples adds state
 * only for the selected tab and the archive switch; the rest is fixed content. Two different
 * components are exported as Notice, so the one from the form folder is imported as FormNotice to
 * keep both usable here.
 */
import { FileUpIcon, PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Notice as FormNotice } from '#kit/form/notice.tsx';
import { CoachPanel } from '#kit/help/coach-panel.tsx';
import { HelpBubble } from '#kit/help/help-bubble.tsx';
import { HelpTopicLink } from '#kit/help/help-button.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { degerlendirmedenOzet } from '#kit/ozet/degerlendirme-ozeti.ts';
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import { OzetSeridi, OzetYukleniyor } from '#kit/ozet/ozet-seridi.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { Avatar } from '#kit/page/avatar.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { BrandMark } from '#kit/page/brand-mark.tsx';
import { DefterKalemRozeti } from '#kit/page/defter-kalem-rozeti.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { GomuluEkran } from '#kit/page/embedded-screen.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ExecutiveSummaryDto } from '#shared/rapor/degerlendirme/dto.ts';
import { Demo } from '../demo.tsx';

/**
 * Used by two Notice elements, one plain and one collapsible, so that the only differences between
 * them come from their props and not from the text.
 */
const RATES = 'Oranlar TCMB bülteninden okunur; istenirse elle yazılır ve o günün bülteninin yerine geçer.';

/**
 * Passed through degerlendirmedenOzet, which turns it into the input OzetSeridi expects. Several
 * values have to agree by hand: puan.value '64' is repeated inside the yargi sentence, and
 * toplamDikkat is 1 because dikkat has one entry. Adding an entry means raising that count as
 * well.
 */
const EVALUATION: ExecutiveSummaryDto = {
  kod: 'ornek',
  puan: { value: '64', status: 'kesin', sources: [] },
  duzey: 'orta',
  yargi: 'Likidite puanı 64 / 100: düzey izlenmeli.',
  dikkat: [
    { oncelik: 'orta', metin: 'Cari oran 1,10’a geriledi.', sure: 'Bu ay', sorumlu: 'Finans sorumlusu' },
  ],
  yol: [{ adim: 'Kısa vadeli kredilerin vadesini uzatmayı görüşün.' }],
  dayanak: ['2025 mizanı'],
  kapsam: 'Örnek A.Ş., 2025',
  asama: 'on',
  uyarilar: [],
  toplamDikkat: 1,
};

/**
 * Already in the input shape, so it goes to OzetSeridi without conversion. The two dikkat entries
 * cover different forms: the first has a target route, the second has a note and no target.
 * Amounts such as '1.250,00 ₺' are finished text, so formatting has to be done before a value is
 * put here.
 */
const SUMMARY: OzetGirdisi = {
  neOluyor: ['Bu ay 12 kredinin 3 taksiti ödendi; kalan borç 48,2 mn ₺.'],
  dikkat: [
    {
      metin: 'Rotatif kredinin vadesi 5 gün sonra doluyor',
      onem: 'yuksek',
      hedef: { rota: '/yonetim/sirketler' },
    },
    { metin: 'İki teminat mektubunun süresi bitiyor', onem: 'orta', not: 'Finans müdürü' },
  ],
  bekliyor: [{ metin: 'Aralık ekstresini yükleyin', hedef: { rota: '/yonetim/sirketler' } }],
  kritik: [
    {
      baslik: 'Banka hesabı mizanla uyuşmuyor',
      fark: '1.250,00 ₺',
      neden: '102 hesabının bakiyesi ekstrenin kapanışından farklı.',
      yer: { etiket: 'Mutabakat', rota: '/yonetim/sirketler' },
      kapsam: 'Ada Ticaret A.Ş. · 2025',
    },
  ],
  kapsam: ['Kapsam: 2025, bütün bankalar'],
  ayrinti: ['Döviz kredileri ayın son günündeki kurla çevrildi.'],
};

/**
 * The selected tab and the archive switch are independent: changing one leaves the other alone,
 * and neither filters any content on this page. They only let the controls respond to clicks.
 */
export function PageSamples() {
  // Must equal the value of one of the tabs given to TabBar ('acik', 'kapali' or 'plan');
  // otherwise no tab matches the selection.
  const [tab, setTab] = useState('acik');
  // Drives ArchiveToggle, which is passed to TabBar as its child and so is placed by the bar
  // itself.
  const [archived, setArchived] = useState(false);
  // The samples are mostly pairs that vary one thing. The first ActionButton is given a reason for
  // being disabled, while the second is tied to the 'create' permission. Two tabs carry a count
  // and 'plan' leaves it out, since count is optional. The first EmptyState has a description and
  // an action, the compact one only a title. FactList takes an object whose keys are the labels,
  // so two facts cannot share a label. The avatars repeat one name at 'xs' and 'lg', around
  // another that uses the default size.
  return (
    <div className="grid gap-5 xl:grid-cols-2">
      <div className="xl:col-span-2">
        <Demo title="OzetSeridi, OzetYukleniyor">
          <OzetSeridi girdi={SUMMARY} />
          <OzetYukleniyor />
        </Demo>
      </div>
      <Demo title="GenelDegerlendirmeNotu (degerlendirmedenOzet)">
        <OzetSeridi girdi={degerlendirmedenOzet(EVALUATION)} />
      </Demo>
      <Demo title="PageHeader (GomuluEkran), ActionButton">
        <GomuluEkran>
          <PageHeader
            title="Krediler"
            description="Bankalardan kullanılan krediler ve kalan taksitleri."
            actions={
              <>
                <ActionButton variant="outline" disabledReason="Önce bir şirket seçin.">
                  <FileUpIcon />
                  Ekstre yükle
                </ActionButton>
                <ActionButton permission="create">
                  <PlusIcon />
                  Yeni kredi
                </ActionButton>
              </>
            }
          />
        </GomuluEkran>
        <TabBar
          value={tab}
          onChange={setTab}
          tabs={[
            { value: 'acik', label: 'Açık', count: 12 },
            { value: 'kapali', label: 'Kapanan', count: 1204 },
            { value: 'plan', label: 'Ödeme planı' },
          ]}
        >
          <ArchiveToggle checked={archived} onChange={setArchived} />
        </TabBar>
      </Demo>
      <Demo title="EmptyState">
        <EmptyState
          title="Henüz kredi yok"
          description="İlk krediyi elle ekleyin ya da banka ekstresinden okutun."
          action={<Button>Kredi ekle</Button>}
        />
        <EmptyState compact title="Kayıt yok" />
      </Demo>
      <Demo title="Notice, CollapsibleNote, Disclaimer, Ayrinti">
        <Notice>{RATES}</Notice>
        <Notice tone="warning" collapsible>
          {RATES}
        </Notice>
        <FormNotice tone="danger">Kapanan ayın kayıtları değiştirilemez.</FormNotice>
        <Disclaimer />
        <Ayrinti acik>
          <BulletList items={['Aralık mizanı yüklenmedi', 'Stok sayımı girilmedi']} emptyText="Eksik yok." />
          <FactList items={{ Dayanak: 'KVK md. 32', Yürürlük: '01.01.2023' }} />
        </Ayrinti>
      </Demo>
      <Demo title="QueryErrorNotice, DefterKalemRozeti, Avatar, BrandMark">
        <QueryErrorNotice error={new ZvError('IC_HATA')} what="Kredi listesi" onRetry={() => {}} />
        <div className="flex flex-wrap items-center gap-3">
          <DefterKalemRozeti status="kismen" reason="İşletme hesabında yalnız gelir tarafı tutulur." />
          <DefterKalemRozeti status="uygulanmaz" />
          <Avatar name="Ayşe Yılmaz" size="xs" />
          <Avatar name="İbrahim Kaya" />
          <Avatar name="Ayşe Yılmaz" size="lg" />
          <BrandMark />
        </div>
      </Demo>
      <Demo title="CoachPanel">
        <CoachPanel
          title="Mizanı seçin"
          stepLabel="1 / 4"
          assurance="Dosya yalnız bu bilgisayarda okunur."
          helpTopic="/yonetim/sirketler"
        >
          Muhasebe programınızdan aldığınız yıl sonu mizanını seçin. Program sütunları kendisi tanır.
        </CoachPanel>
      </Demo>
      <Demo title="Card, HelpBubble, HelpTopicLink">
        <Card
          title="Öz kaynaklar"
          description="Bilançonun 5. grubu"
          actions={
            <Button variant="outline" size="sm">
              Düzenle
            </Button>
          }
        >
          <p className="flex items-center gap-1">
            Ödenmiş sermaye
            <HelpBubble title="Ödenmiş sermaye">500 hesabından 501 hesabı düşülür.</HelpBubble>
          </p>
          <HelpTopicLink topic="/yonetim/sirketler" />
        </Card>
      </Demo>
    </div>
  );
}
