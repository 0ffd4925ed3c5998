import { Badge, Button, Card, Chip, Input, Row, Segmented, Txt, useTheme } from '..'
import { Specimen } from './Specimen'

const SAMPLES = [
  {
    name: 'Hindi',
    title: 'किराया समझौते की समय-सीमा नज़दीक है',
    text: 'मालिक को याद दिलाएँ कि हस्ताक्षर किए हुए काग़ज़ात आज शाम तक भेजने हैं।',
    save: 'बदलाव सुरक्षित करें',
    cancel: 'रद्द करें',
    tabs: ['उपलब्ध', 'किराये पर', 'बातचीत जारी'],
  },
  {
    name: 'Tamil',
    title: 'வாடகை ஒப்பந்தத்தின் காலக்கெடு நெருங்குகிறது',
    text: 'கையொப்பமிட்ட ஆவணங்களை இன்று மாலைக்குள் அனுப்புமாறு உரிமையாளருக்கு நினைவூட்டுங்கள்.',
    save: 'மாற்றங்களைச் சேமிக்கவும்',
    cancel: 'ரத்துசெய்',
    tabs: ['கிடைக்கும்', 'வாடகைக்கு விடப்பட்டது', 'பேச்சுவார்த்தை'],
  },
  {
    name: 'Malayalam',
    title: 'വാടകക്കരാറിന്റെ സമയപരിധി അടുത്തുവരുന്നു',
    text: 'ഒപ്പിട്ട രേഖകൾ ഇന്ന് വൈകുന്നേരത്തിനകം അയയ്ക്കാൻ ഉടമയെ ഓർമ്മിപ്പിക്കുക.',
    save: 'മാറ്റങ്ങൾ സംരക്ഷിക്കുക',
    cancel: 'റദ്ദാക്കുക',
    tabs: ['ലഭ്യമാണ്', 'വാടകയ്ക്ക് നൽകി', 'ചർച്ചയിൽ'],
  },
  {
    name: 'Urdu',
    title: 'کرایہ نامے کی آخری تاریخ قریب ہے',
    text: 'مالک کو یاد دلائیں کہ دستخط شدہ کاغذات آج شام تک بھیجنے ہیں۔',
    save: 'تبدیلیاں محفوظ کریں',
    cancel: 'منسوخ کریں',
    tabs: ['دستیاب', 'کرایے پر', 'بات چیت جاری'],
  },
]

/** The components with texts in the scripts that run longest and tallest, as those are clipped first. */
export function Scripts() {
  const { c } = useTheme()
  return SAMPLES.map(({ name, title, text, save, cancel, tabs }) => (
    <Specimen key={name} name={name}>
      <Card style={{ gap: 12 }}>
        <Txt v="h3">{title}</Txt>
        <Txt v="small" color="muted">
          {text}
        </Txt>
        <Row wrap>
          <Badge label={tabs[0]!} color={c.success} />
          <Chip active label={tabs[1]!} />
        </Row>
        <Segmented
          value={tabs[0]!}
          onChange={() => {}}
          options={tabs.map((label) => ({ value: label, label }))}
        />
        <Input label={title} placeholder={text} hint={text} />
        <Row align="stretch">
          <Button style={{ flex: 1 }} variant="secondary" title={cancel} />
          <Button style={{ flex: 1 }} title={save} />
        </Row>
      </Card>
    </Specimen>
  ))
}
