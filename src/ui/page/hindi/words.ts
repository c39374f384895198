/**
 * The counter's words in Devanagari, as "latin:देवनागरी"; a hyphen stands for a blank. Screens speak Hindi in Latin
 * letters, mixed with the English that every shop knows: one word after the other gives the sentence.
 */
const table = (text: string): ReadonlyMap<string, string> =>
  new Map(
    text
      .trim()
      .split(/\s+/)
      .map((pair) => {
        const [latin = "", hindi = ""] = pair.split(":");
        return [latin, hindi.replaceAll("-", " ")];
      }),
  );

export const spoken = table(`
ne:ने bachi:बची line:लाइन abhi:अभी aa:आ aaj:आज aana:आना aap:आप aapka:आपका aapke:आपके aapki:आपकी aaya:आया aaye:आए aayega:आएगा aayegi:आएगी
aayenge:आएँगे aayi:आई ab:अब abhi:अभी agla:अगला agli:अगली ago:पहले aisa:ऐसा aisi:ऐसी alag:अलग apna:अपना
apne:अपने apni:अपनी aur:और baad:बाद baaki:बाकी baar:बार badal:बदल badla:बदला badle:बदले badlein:बदलें
baithe:बैठे baki:बाकी ban:बन bana:बना banate:बनाते banayein:बनाएँ band:बंद bane:बने banega:बनेगा bani:बनी
bante:बनते batayein:बताएँ bhara:भरा bata:बता bharein:भरें bhej:भेज bheja:भेजा bheje:भेजे bhejein:भेजें bhi:भी
bhugtan:भुगतान bik:बिक bika:बिका bike:बिके biki:बिकी bikri:बिक्री bina:बिना chahiye:चाहिए chala:चला
chalta:चलता chalti:चलती chalu:चालू cheez:चीज़ chhodein:छोड़ें chhota:छोटा chuke:चुके chuna:चुना chunein:चुनें
daalein:डालें daam:दाम dabayein:दबाएँ dala:डाला dalein:डालें darj:दर्ज dein:दें dekh:देख dekhein:देखें den:देन
dena:देना denadari:देनदारी der:देर dhanyawad:धन्यवाद dhundo:ढूँढो dikhayein:दिखाएँ dikhega:दिखेगा
dikhegi:दिखेगी dikhenge:दिखेंगे dilayein:दिलाएँ din:दिन diya:दिया diye:दिए dobara:दोबारा dono:दोनों
doosra:दूसरा doosre:दूसरे doosri:दूसरी dukaan:दुकान dukan:दुकान dukandaar:दुकानदार ek:एक galat:गलत galla:गल्ला
gallay:गल्ले galle:गल्ले gaya:गया gaye:गए gayi:गई ghatata:घटाता gina:गिना grahak:ग्राहक hafte:हफ़्ते hai:है
hain:हैं har:हर hat:हट hata:हटा hatani:हटानी hatayein:हटाएँ haziri:हाज़िरी hi:ही hisab:हिसाब hissa:हिस्सा
ho:हो hoga:होगा hogi:होगी hona:होना hota:होता hote:होते hoti:होती hua:हुआ hue:हुए hui:हुई inka:इनका inke:इनके isi:इसी
jaani:जानी jagah:जगह jaldi:जल्दी jama:जमा jata:जाता jate:जाते jati:जाती jawab:जवाब jaye:जाए jayega:जाएगा
jayegi:जाएगी jayenge:जाएँगे ji:जी jo:जो jod:जोड़ jodein:जोड़ें jud:जुड़ juda:जुड़ा ka:का kaafi:काफ़ी kaam:काम
kab:कब kachha:कच्चा kadam:कदम kahan:कहाँ kaise:कैसे kal:कल kam:कम kar:कर karein:करें karke:करके karna:करना
karne:करने karo:करो kaun:कौन ke:के khaali:खाली kharch:खर्च kharcha:खर्चा kharche:खर्चे khareed:खरीद
kharid:खरीद kharida:खरीदा khata:खाता khatam:खत्म khate:खाते kholein:खोलें kholkar:खोलकर khul:खुल khula:खुला
khulegi:खुलेगी khulle:खुले khulne:खुलने ki:की kirana:किराना kiraya:किराया kis:किस kise:किसे kisi:किसी
kiska:किसका kiske:किसके kisko:किसको kisme:किसमें kitna:कितना kitne:कितने kitni:कितनी kiya:किया ko:को koi:कोई
kripya:कृपया kuch:कुछ kul:कुल kya:क्या la:ला laane:लाने laayein:लाएँ lag:लग lagayein:लगाएँ lautaya:लौटाया
le:ले lein:लें len:लेन lena:लेना likh:लिख likha:लिखा likhe:लिखे likhein:लिखें likhi:लिखी likhte:लिखते
liya:लिया liye:लिए maal:माल mahina:महीना mahine:महीने me:में mehmaan:मेहमान mein:में meri:मेरी mil:मिल
mila:मिला mile:मिले milega:मिलेगा milegi:मिलेगी mili:मिली milta:मिलता minute:मिनट munafa:मुनाफ़ा naam:नाम
nahi:नहीं nahin:नहीं namaste:नमस्ते nashta:नाश्ता naya:नया naye:नए nayi:नई neeche:नीचे nikala:निकाला
niklega:निकलेगा nishan:निशान paisa:पैसा paise:पैसे par:पर pataye:पटाए payega:पाएगा pehla:पहला pehle:पहले pehli:पहली phir:फिर
poochhein:पूछें poora:पूरा poori:पूरी purana:पुराना purane:पुराने purani:पुरानी raat:रात raha:रहा rahe:रहे
rahega:रहेगा rahegi:रहेगी rahi:रही rakam:रकम rakha:रखा rakhein:रखें rakhna:रखना rakhne:रखने rashan:राशन
rasid:रसीद rehte:रहते roz:रोज़ rozana:रोज़ाना ruka:रुका saal:साल saamne:सामने saath:साथ sab:सब sabhi:सभी
safaai:सफ़ाई safaltapoorvak:सफलतापूर्वक sahi:सही sakta:सकता sakte:सकते samaan:सामान saman:सामान samay:समय
se:से seedha:सीधा seedhe:सीधे shaadi:शादी shaam:शाम shuru:शुरू sirf:सिर्फ़ subah:सुबह surakshit:सुरक्षित
tak:तक tankhwah:तनख्वाह taraf:तरफ़ teen:तीन tha:था theek:ठीक thi:थी thoda:थोड़ा udhaar:उधार udhaari:उधारी
unhe:उन्हें unke:उनके unki:उनकी unpar:उनपर upar:ऊपर uska:उसका uske:उसके uski:उसकी vasooli:वसूली vivaran:विवरण
wahan:वहाँ wahin:वहीं waisa:वैसा wala:वाला wale:वाले wapas:वापस wapsi:वापसी wapsiyan:वापसियाँ waqt:वक़्त
woh:वह ya:या yaad:याद yahan:यहाँ yahin:यहीं ye:ये yeh:यह zaroorat:ज़रूरत zaroori:ज़रूरी zyada:ज़्यादा`);

/** English words that a Hindi sentence takes as they are, or for which everybody has the Hindi one. */
export const borrowed = table(`
click:क्लिक helper:हेल्पर cleaning:सफ़ाई steward:स्टीवर्ड chef:शेफ box:डिब्बा bottle:बोतल strip:स्ट्रिप metre:मीटर pair:जोड़ी set:सेट
crate:क्रेट fit:फ़िट compact:छोटा min:मिनट expiry:एक्सपायरी grams:ग्राम occupied:व्यस्त viewing:यहाँ
access:एक्सेस account:खाता accounts:खाते action:काम actions:काम active:चालू add:ऐड address:पता
adjustment:सुधार admin:एडमिन advance:एडवांस against:बदले alerts:अलर्ट all:सभी amount:रकम analytics:विश्लेषण
and:और app:ऐप approval:मंज़ूरी approve:मंज़ूर approved:मंज़ूर apr:अप्रैल april:अप्रैल archive:आर्काइव
archived:पुराने assign:असाइन attendance:हाज़िरी audit:जाँच aug:अग august:अगस्त auto:ऑटो automatically:अपने-आप
automation:ऑटोमेशन available:उपलब्ध average:औसत back:वापस backup:बैकअप badlav:बदलाव balance:बैलेंस
balances:बैलेंस bank:बैंक barcode:बारकोड batch:बैच bhandara:भंडारा bijli:बिजली bill:बिल billing:बिलिंग
bills:बिल bin:बिन birthday:जन्मदिन book:बुक booked:बुक booking:बुकिंग bottles:बोतलें branch:शाखा
branding:ब्रांडिंग browser:ब्राउज़र bulk:थोक business:बिज़नेस busy:व्यस्त buy:खरीद buying:खरीद
calendar:कैलेंडर call:कॉल cancel:रद्द cancelled:रद्द captain:कैप्टन card:कार्ड cart:कार्ट cash:कैश
cashier:कैशियर catalog:कैटलॉग categories:श्रेणियाँ category:श्रेणी chai:चाय change:बदलाव changes:बदलाव
charge:चार्ज chart:चार्ट chosen:चुनी city:शहर clear:साफ़ close:बंद closing:क्लोज़िंग code:कोड collected:वसूल
collection:वसूली collections:वसूली combined:कुल combo:कॉम्बो combos:कॉम्बो company:कंपनी completed:पूरा
connect:कनेक्ट connected:जुड़ा contact:संपर्क cost:लागत counter:काउंटर country:देश created:बनाया credit:उधार
current:मौजूदा custom:नया customer:ग्राहक customers:ग्राहक daily:रोज़ dashboard:डैशबोर्ड data:डेटा date:तारीख
day:दिन days:दिन dec:दिस december:दिसंबर deducted:घटा delete:डिलीट delivery:डिलीवरी description:विवरण
details:विवरण device:डिवाइस devices:डिवाइस digit:अंक digital:डिजिटल dining:डाइनिंग direct:सीधा directory:सूची
discount:छूट dish:डिश dishes:डिश document:दस्तावेज़ dozen:दर्जन drafts:ड्राफ्ट drawer:दराज due:बाकी
earned:कमाई edit:एडिट edition:एडिशन email:ईमेल empty:खाली entries:एंट्री entry:एंट्री est:अनुमानित
event:कार्यक्रम everybody:सभी exact:सही existing:मौजूदा expense:खर्च expenses:खर्च extra:अतिरिक्त
family:परिवार fast:फास्ट feb:फ़र february:फ़रवरी fi:फ़ाई figures:आँकड़े file:फ़ाइल files:फ़ाइलें
filters:फ़िल्टर floor:फ़्लोर free:मुफ़्त fri:शुक्र friday:शुक्रवार full:फुल galli:गली given:दिया goods:सामान
gram:ग्राम grand:कुल graph:ग्राफ gross:कुल group:ग्रुप groups:ग्रुप guest:मेहमान guests:मेहमान half:हाफ
hall:हॉल help:मदद helpline:हेल्पलाइन hidden:छिपा history:इतिहास hold:होल्ड home:होम hours:घंटे hover:होवर
image:तस्वीर inactive:बंद info:जानकारी instant:तुरंत internet:इंटरनेट inventory:माल invoice:बिल invoices:बिल
item:आइटम items:आइटम jan:जन january:जनवरी jul:जुल july:जुलाई jun:जून june:जून kg:किलो kitchen:किचन label:लेबल
language:भाषा last:पिछला late:लेट ledger:खाता limit:सीमा link:लिंक list:सूची listed:सूची litre:लीटर live:लाइव
location:जगह login:लॉगिन logins:लॉगिन logo:लोगो loose:खुला low:कम loyalty:लॉयल्टी maana:माना manager:मैनेजर
manual:हाथ mar:मार्च march:मार्च margin:मार्जिन market:बाज़ार material:माल materials:माल maximum:अधिकतम may:मई
member:सदस्य menu:मेन्यू message:मैसेज messages:मैसेज method:तरीका mobile:मोबाइल mode:तरीका module:मॉड्यूल
modules:मॉड्यूल mon:सोम monday:सोमवार money:पैसा month:महीना monthly:मासिक months:महीने more:और name:नाम
net:शुद्ध network:नेटवर्क new:नया next:अगला night:रात no:नहीं none:कोई-नहीं note:नोट notes:नोट nov:नव
november:नवंबर number:नंबर numbers:नंबर oct:अक्टू october:अक्टूबर office:ऑफ़िस offline:ऑफ़लाइन old:पुराना
online:ऑनलाइन open:खुला only:सिर्फ़ opening:शुरुआती optional:ज़रूरी-नहीं or:या order:ऑर्डर orders:ऑर्डर other:अन्य
outstanding:बाकी overdue:लेट overview:झलक owner:मालिक packaging:पैकिंग packet:पैकेट packing:पैकिंग page:पेज
pages:पेज paid:चुकाया paper:पेपर parcel:पार्सल party:पार्टी passbook:पासबुक password:पासवर्ड past:पुराने
payable:देय payment:पेमेंट payments:पेमेंट payout:भुगतान payouts:भुगतान payroll:वेतन pc:पीस pending:बाकी
period:अवधि person:व्यक्ति petrol:पेट्रोल phone:फ़ोन photo:फ़ोटो photos:फ़ोटो piece:पीस pieces:पीस plate:प्लेट
plates:प्लेट platform:प्लेटफ़ॉर्म pocket:जेब portion:हिस्सा prepaid:चुकाया present:हाज़िर preview:झलक
previous:पिछला price:दाम pricing:कीमतें print:प्रिंट printed:प्रिंट printer:प्रिंटर privacy:प्राइवेसी
product:प्रोडक्ट products:प्रोडक्ट profile:प्रोफ़ाइल profit:मुनाफ़ा public:पब्लिक pura:पूरा purchase:खरीद
purchased:खरीदा purchases:खरीद qty:मात्रा quantity:मात्रा quick:झटपट rate:रेट rates:रेट raw:कच्चा ready:तैयार
reason:कारण receipt:रसीद receipts:रसीदें receivable:लेना receivables:लेना-बाकी recent:हाल-के record:रिकॉर्ड
records:रिकॉर्ड recovery:वसूली recycle:रीसायकल reference:संदर्भ register:रजिस्टर registered:रजिस्टर
regular:नियमित remaining:बाकी reminder:रिमाइंडर report:रिपोर्ट reports:रिपोर्ट reserved:बुक
restaurant:रेस्टोरेंट retail:रिटेल return:वापसी returns:वापसी reviews:रिव्यू risk:जोखिम role:काम safe:सुरक्षित
salary:वेतन sale:बिक्री sales:बिक्री sat:शनि saturday:शनिवार save:सेव saved:सेव scan:स्कैन seats:सीटें
security:सुरक्षा select:सेलेक्ट sell:बिक्री selling:बिक्री sep:सित september:सितंबर server:सर्वर service:सेवा
session:सेशन settings:सेटिंग settle:सेटल setup:सेटअप share:शेयर shop:दुकान show:दिखाएँ sign:साइन slip:पर्ची
slot:समय source:स्रोत split:बाँटकर staff:स्टाफ state:राज्य statement:हिसाब status:स्थिति stock:स्टॉक
store:स्टोर street:गली subtotal:जोड़ summary:सार sun:रवि sunday:रविवार supplier:सप्लायर suppliers:सप्लायर
support:सपोर्ट sync:सिंक system:सिस्टम table:टेबल tables:टेबल tag:टैग tap:टैप tax:टैक्स team:टीम terms:शर्तें
thermal:थर्मल thu:गुरु thursday:गुरुवार tickets:टिकट time:समय today:आज tonight:आज-रात tools:औज़ार top:सबसे-ऊपर
total:कुल touch:टच transactions:लेन-देन trash:हटाएँ trend:रुझान tue:मंगल tuesday:मंगलवार type:प्रकार
types:प्रकार unit:यूनिट units:यूनिट update:अपडेट urgent:ज़रूरी vaada:वादा valid:सही value:मूल्य vendor:वेंडर
vendors:वेंडर version:वर्ज़न visit:देखें void:रद्द voucher:वाउचर vouchers:वाउचर vs:और waiter:वेटर
warning:चेतावनी website:वेबसाइट wed:बुध wednesday:बुधवार week:हफ़्ता weekly:साप्ताहिक weeks:हफ़्ते weight:वज़न
wi:वाई window:विंडो year:साल years:साल yearly:सालाना yesterday:कल zone:ज़ोन zones:ज़ोन`);

/** They mean this among Hindi words only. */
export const homonyms = table("is:इस the:थे to:तो do:दो us:उस use:उसे in:इन so:सो main:मैं");

/** In English they begin what a button says, in Hindi they end it. */
export const asked = table(`
accept:मानें add:जोड़ें apply:लगाएँ assign:दें book:बुक-करें cancel:रद्द-करें change:बदलें choose:चुनें
clear:साफ़-करें close:बंद-करें collect:वसूल-करें confirm:पक्का-करें connect:जोड़ें copy:कॉपी-करें create:बनाएँ
delete:हटाएँ edit:बदलें enter:लिखें export:निकालें hide:छिपाएँ import:लाएँ install:इंस्टॉल-करें invite:बुलाएँ
log:लिखें manage:देखें open:खोलें print:प्रिंट-करें receive:लें record:लिखें refresh:ताज़ा-करें
reject:रद्द-करें remove:हटाएँ reserve:बुक-करें restore:वापस-लाएँ save:सेव-करें scan:स्कैन-करें search:खोजें
select:चुनें send:भेजें settle:हिसाब-करें share:भेजें show:दिखाएँ start:शुरू-करें switch:बदलें try:आज़माएँ
upload:चढ़ाएँ verify:जाँचें view:देखें void:रद्द-करें`);
