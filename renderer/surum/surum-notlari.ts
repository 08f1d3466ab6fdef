/** Each version under its own heading, "## 1.2.3 (2026-01-31)"; the date may be left out. */
export const RELEASE_NOTES_MARKDOWN = `## 0.1.0

Zevra'nın ilk sürümü.

- **Mali tablolar:** muhasebe programından alınan mizandan bilanço, gelir tablosu, nakit akım ve oranlar; her tutar hesaplarına kadar izlenir.
- **Muhasebe programından ekleme:** firmalar ve yıllar SQL Server'dan, yedek dosyalarından ya da programın klasöründen salt okunur alınır.
- **Defterler:** işletme defteri ve serbest meslek kazancı özeti; yevmiye fişleri ve gün gün kasa.
- **Değerlendirme:** sağlık ve güven skoru, sektör kıyası, kapanış kontrol listesi ve enflasyon muhasebesi etkisi.
- **Genel Bakış ve Genel Özet:** günün nakdi, ödemeleri ve uyarıları açılış ekranında; bir analizin bulguları, teşhisi ve 30/60/90 günlük planı tek sayfada.
- **Oranlar:** 28 oran yorumu ve hedefiyle; DuPont ayrıştırması, işletme sermayesi ve borç servisi.
- **Banka ve kredi:** limitler ve Findeks, krediler ve taksit planları, teminatlar, kovenantlar ve teklif karşılaştırma; derecelendirme cetveli ve banka görüşme dosyası.
- **Raporlar:** mali tablolar, değerlendirmeler ve ekrandaki tablolar PDF, Excel, Word ya da HTML olarak kaydedilir.
- **Rapor Merkezi:** bütün raporlar tek yerde; marka ve şablonlar, zamanlanmış raporlar, e-posta ve WhatsApp ile paylaşım.
- **Şirketler ve dönemler:** şirket kartları, mali dönemler, ay kilitleri ve kayıt tutmayan geçici şirket.
- **Vergi hesaplayıcıları:** kurumlar, gelir ve geçici vergiden KDV, amortisman ve teşviklere on yedi hesap; adımları, dayanakları ve önerilen yevmiye kayıtlarıyla.
- **Bordro ve SGK:** brüt-net, yıllık ve toplu bordro, kıdem, ihbar ve işçilik alacakları; çalışan çalışan SGK teşvik uygunluğu.
- **Yasal parametreler:** hesapların kullandığı oran, tutar ve hadler dayanakları ve yürürlük tarihleriyle; dört göz onayı ve imzalı güncelleme paketleri.
- **Beyanname ve e-Fatura:** beyanname kayıtları ve mizandan tahminler; XML faturaları, muavinle belge belge mutabakat ve KDV iade dosyası.
- **Nakit:** günlük finans, dört gözle ödeme onayı, bakiyeler, çekler, vade takvimi, görevler ve senaryolu 13 haftalık nakit planı.
- **Ekstreler:** banka ekstreleri taksit, çek ve beklenen kalemlerle eşleştirilir; limit ve ödeme planları dosyadan alınır.
- **Uyum:** sermaye kaybı, örtülü sermaye ve diğer uyum testleri, tasdik kontrolü ve bütün bulguları toplayan Risk Masası.
- **Denetim riski:** vergi incelemesi göstergeleri, yanıtlar, aksiyonlar ve savunma dosyası.
- **Müşteriler:** müşteri dosyası, cari yaşlandırma, mutabakat mektupları, senetler ve tahsilat sözleri.
- **Kapanış ve grup:** defterler arası karşılaştırmalar, kur değerlemesi, dönem karşılaştırma, konsolidasyon, yönetim bilançosu ve gelir-gider planı.
- **Takvim ve ofis:** vergi takvimi, yükümlülük merkezi; mükellef portföyü, dönem işleri, belge isteme ve ücret takibi.
- **Mevzuat takibi:** izlediğiniz kanunların Resmî Gazete'deki değişiklikleri, maddelerin eski ve yeni metni, etkilenen parametre ve ekranlar.
- **Mevzuat araştırması ve bülten:** yerel depodaki kanun ve özelgelerde konu araştırması, özelge arşivi, ayın Resmî Gazete değişikliklerinden bülten.
- **Yatırım teşvik belgeleri:** harcamalar ve hak edilen katkı, dönem dönem katkı kullanım defteri, beyan rehberi; dahilde işleme izinleri ve süre uyarıları.
- **Yatırım teşvikinin yolu:** uygunluk sihirbazı, başvuru öncesi değerlendirmeler; belgenin aşamaları, makineleri, destekleri, istihdamı ve E-TUYS hazırlığı.
- **Ar-Ge ve tasarım indirimi:** merkez dosyaları, gider gider indirim tabanı, hibe mutabakatı; dönemin hakkı, kullanılan ve devreden tutarı adımlarıyla.
- **Ar-Ge personeli:** roller, proje süreleri, uzaktan çalışma sınırı ve destek personeli kotası; ücretten terkin edilecek vergi ve 05746 prim desteği.
- **YMM dosyası:** beyannamedeki istisna ve indirimler modüllerin kayıtlı sonuçları ve dayanak belgeleriyle karşılaştırılır; incelemeye giden hâli dondurulur.
- **TÜBİTAK dosyaları:** başvurudan son ödemeye destek oranı, bütçe, dönem raporları, talepler ve sekiz tutar; beklenen ödemeler nakit planında.
- **Destek projeleri ve katalog:** projelerin gider, personel-zaman ve gelirleri; desteklerin tahsisi ve çakışma kontrolü; program kartları, çağrılar ve uyumluluk matrisi; on bir destek raporu.
- **Teknokent:** projelerin kabulden çıkışa aşamaları, gelir ve giderlerin istisna kapsamı, dönemin istisna kazancı ve vergi etkisi; bölge raporlarının taslakları.
- **KOSGEB dosyaları:** başvurunun programın ölçütlerine göre ön değerlendirmesi, KOSGEB'in kabul ettiği ve bankanın tahsis ettiği kredi, her destek kolu ayrı.
- **KDV istisnaları:** teknokent yazılım satışı, Ar-Ge makinesi, teşvik belgeli alım, hizmet ihracı ve ithalat sihirbazları; istisnayla alınan makinelerin izlenmesi.
- **Damga ve gümrük istisnaları:** Ar-Ge ve teknokent kâğıtlarında damga vergisi ve harç; muafiyetle ithal edilen eşyanın belgesi, beyannameleri, vergileri ve kullanımı.
- **Girişim ve fikrî haklar:** yatırımcı indirimi, teknogirişim rozeti, çalışan payları, patent gelirlerinin istisnası ve girişim sermayesi yükümlülüğü.
- **İhracat destekleri:** hizmet ihracatı kazanç indirimi, Ticaret Bakanlığı destekleri ve uluslararası Ar-Ge katılımları.
- **Şirket kuruluşu:** kuruluş, şube, nakil, tür değişikliği, birleşme ve sermaye artırımı için belgeli kontrol listeleri; teşviklerin devamı.
- **Döviz dönüşüm desteği:** TCMB'ye satılan dövizin Ek-C pozisyonu, desteği, limitleri, belgeleri ve ödemeleri.
- **Finans hesaplayıcıları:** faiz, kredi ve getiri hesapları; kredi denemesi, erken kapama ve satış finansman maliyeti.
- **Veri sağlığı:** bağlı kaynakların senkronu ve mizanın kayıtlarla çapraz kontrolü.
- **Risk taraması:** hesap bazlı risk puanları, kendi risk kurallarınız ve stres testleri.
- **Yatırım ve değerleme:** fizibilite, DCF, sermaye maliyeti, çarpan, temettü ve tahvil hesapları; finansal tahmin ve vadeleri kısa bir soruyla arayan finans sorgusu.
- **Kurlar:** TCMB'nin günlük bülteni, elle girilen kurlar ve üst çubukta hızlı dönüştürücü.
- **Yedekleme:** şifreli otomatik yedekler, taşınabilir yedek ve geri yükleme.
- **Güvenlik:** kullanıcı yetkileri, iki faktörlü doğrulama, kurtarma anahtarı ve değiştirilemeyen denetim izi.
`;
