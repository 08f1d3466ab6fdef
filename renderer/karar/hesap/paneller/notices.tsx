/*
 * Holds the small explanatory pieces that the calculator screens put around their forms: a help
 * card on legal rate types, notices that point to a related screen, and one link button. They keep
 * no state and fetch nothing. What varies comes in as props or from shared constants, and a click
 * ends in openScreen with a route. The tool screen picks most of them by calculator kind, so a
 * piece can be rendered without knowing the form or its result.
 */
import { BookOpen, ExternalLink, FileText, Wallet } from 'lucide-react';
import { eachText } from '#kit/messages/each-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { ModuleId } from '#shared/access/modules.ts';
import { LEGAL_PERIOD_TEXTS, LEGAL_RATE_TYPES } from '#shared/karar/faiz/legal-rate-types.ts';
import { MUHENDISLIK_ROUTE } from '#shared/karar/hesap/kinds.ts';
import { TRIAL_ROUTES } from '../../deneme/paths.ts';
import { CardSection, Notice } from '../../form/fields.tsx';
import { LEDGER_ROUTE } from '../sonuc/parameter-list.tsx';

/**
 * Fixed sentences, not derived from LEGAL_RATE_TYPES. When a rate type is added or its scope
 * changes there, the cards in LegalRateHelp follow by themselves but this list has to be edited by
 * hand.
 */
const LEGAL_GUIDE = [
  'Taraflar tacir değilse ve sözleşmede oran yoksa: yasal faiz.',
  'Ticari bir alacakta sözleşmede oran yoksa: ticari temerrüt faizi.',
  'Vadesinde ödenmeyen vergi, harç veya vergi ziyaı cezasında: gecikme zammı.',
  'Vadesinde ödenmeyen SGK priminde: hiçbiri; SGK kendi gecikme cezasını ve zammını uygular (5510 md. 89).',
  'Sonradan tarh edilen vergide: gecikme faizi.',
  'Vergi dairesi borcu taksitlendirdiyse: tecil faizi.',
  'Maktu bir had veya tutar yıldan yıla güncellenecekse: yeniden değerleme oranı.',
];

/**
 * Draws one card per entry of LEGAL_RATE_TYPES.value, keyed by type, so types must be unique
 * there. The period is a code that LEGAL_PERIOD_TEXTS turns into words. The guide goes through
 * eachText, which supplies the key for each line, as the lines are bare strings with no id.
 */
export function LegalRateHelp() {
  return (
    <CardSection
      title="Hangi faiz türünü seçmeliyim?"
      description="Mevzuattaki faiz ve zam türleri farklı dayanaklara ve oran kaynaklarına sahiptir; birbirinin yerine kullanılmamalıdır. Kesin hukuki nitelendirme bu program tarafından yapılmaz."
      actions={
        <Button size="sm" variant="outline" onClick={() => openScreen(LEDGER_ROUTE)}>
          <BookOpen /> Parametreler
        </Button>
      }
    >
      <div className="grid gap-3 text-sm lg:grid-cols-2">
        {LEGAL_RATE_TYPES.value.map(({ type, label, scope, basis, code, period }) => (
          <div key={type} className="grid content-start gap-1 rounded-md border p-3">
            <strong>{label}</strong>
            <p>Kapsam: {scope}</p>
            <p>Dayanak: {basis}</p>
            <p className="text-muted text-xs">
              Defter kodu <span className="font-mono">{code}</span> · {LEGAL_PERIOD_TEXTS[period]}
            </p>
          </div>
        ))}
      </div>
      <h3 className="font-medium">Hızlı karar rehberi</h3>
      <ul className="list-disc pl-5 text-sm">
        {LEGAL_GUIDE.map(eachText((line, key) => <li key={key}>{line}</li>))}
      </ul>
      <Notice>
        Bu bölüm genel bilgilendirme amaçlıdır ve hukuki tavsiye niteliği taşımaz. Somut olayda hangi faiz
        türünün uygulanacağı işlemin niteliğine göre değişebilir; kesin karar için mali müşavir veya hukuk
        danışmanınıza başvurun.
      </Notice>
    </CardSection>
  );
}

/**
 * The text describes behaviour that lives elsewhere, in the top bar and the exchange rate screen,
 * so it must be changed together with them.
 */
export const QuickConverterNote = () => (
  <Notice>
    <span data-smoke="hizli-donusturucu-notu">
      <strong>Hızlı dönüştürücü (üst çubuk): </strong>
      Üst çubukta kur şeridinin sağındaki hesap makinesi simgeli Dönüştürücü düğmesi, sayfadan ayrılmadan TL,
      döviz ve kripto arasında hızlı çeviri yapar. İki çevirici de aynı kur kaydını (TCMB’den alınan veya elle
      girilen kurlar) kullanır; Dönüştürücü her para biriminin son kurunu, bu ekran seçtiğiniz tarihin kurunu
      ve parite geçmişini gösterir, hesabı kaydeder ve PDF üretir.
    </span>
  </Notice>
);

/**
 * Shared by the two notices below so that text and button sit at opposite ends and wrap on narrow
 * screens.
 */
const LINE = 'flex flex-wrap items-center justify-between gap-2';

/**
 * The relation sentence is the caller's; the target is fixed, so each calculator that shows this
 * leads to the same catalogue.
 */
export const EngineeringRelation = ({ relation }: { relation: string }) => (
  <Notice>
    <span className={LINE}>
      <span>
        <strong>İlişki: </strong>
        {relation}
      </span>
      <Button size="sm" variant="ghost" onClick={() => openScreen(MUHENDISLIK_ROUTE)}>
        <FileText /> Mühendislik ekonomisi kataloğu
      </Button>
    </span>
  </Notice>
);

/**
 * The to prop serves both as the button's target and as the data-ilgili-ekran attribute. The read
 * permission on module is passed to the button alone; the notice and its text are rendered
 * regardless.
 */
export const RelatedScreenNotice = ({
  screen,
  text,
  to,
  module,
}: Record<'screen' | 'text' | 'to', string> & { module: ModuleId }) => (
  <Notice>
    <span className={LINE} data-ilgili-ekran={to}>
      <span>
        <strong>İlgili ekran: </strong>
        {screen}. {text}
      </span>
      <ActionButton
        size="sm"
        variant="ghost"
        permission="read"
        module={module}
        onClick={() => openScreen(to)}
      >
        <ExternalLink /> {screen} ekranını aç
      </ActionButton>
    </span>
  </Notice>
);

/**
 * A plain Button, so unlike RelatedScreenNotice it passes no permission or module along.
 */
export const SaleFinancingLink = () => (
  <Button variant="outline" onClick={() => openScreen(TRIAL_ROUTES.saleFinancing)}>
    <Wallet /> Satış Finansman Maliyeti
  </Button>
);
