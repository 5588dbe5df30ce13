import { message } from './message'

export const voiceTryTitle = message<{ keys: string }>({
  en: ({ keys }) => `Hold ${keys} and speak`,
  'zh-CN': ({ keys }) => `按住 ${keys} 说话`,
  'zh-TW': ({ keys }) => `按住 ${keys} 說話`,
  ja: ({ keys }) => `${keys}を押しながら話す`,
  fr: ({ keys }) => `Maintenez ${keys} et parlez`,
  es: ({ keys }) => `Mantén ${keys} y habla`,
  pt: ({ keys }) => `Segure ${keys} e fale`,
  de: ({ keys }) => `${keys} halten und sprechen`,
})

export const voiceTryField = message({
  en: 'What you say',
  'zh-CN': '你说的话',
  'zh-TW': '你說的話',
  ja: '話した内容',
  fr: 'Ce que vous dites',
  es: 'Lo que dices',
  pt: 'O que você diz',
  de: 'Was du sagst',
})

export const voiceTryPlaceholder = message({
  en: 'Your words appear here when you let go.',
  'zh-CN': '松开按键，你的话就会出现在这里。',
  'zh-TW': '放開按鍵，你的話就會出現在這裡。',
  ja: 'キーを離すと、ここに文字が表示されます。',
  fr: 'Vos mots apparaissent ici quand vous relâchez.',
  es: 'Tus palabras aparecen aquí al soltar.',
  pt: 'Suas palavras aparecem aqui quando você solta.',
  de: 'Deine Worte erscheinen hier, sobald du loslässt.',
})

export const voiceTryReadAloud = message({
  en: 'Read this aloud',
  'zh-CN': '念出这几句',
  'zh-TW': '唸出這幾句',
  ja: '読み上げてみましょう',
  fr: 'Lisez ceci à voix haute',
  es: 'Lee esto en voz alta',
  pt: 'Leia isto em voz alta',
  de: 'Lies das laut vor',
})

export const voiceTryLineGreeting = message({
  en: 'Good morning, everyone.',
  'zh-CN': '大家早上好。',
  'zh-TW': '大家早安。',
  ja: 'みなさん、おはようございます。',
  fr: 'Bonjour à tous.',
  es: 'Buenos días a todos.',
  pt: 'Bom dia a todos.',
  de: 'Guten Morgen zusammen.',
})

export const voiceTryLinePlan = message({
  en: 'We meet at nine by the old harbor.',
  'zh-CN': '我们九点在老码头见。',
  'zh-TW': '我們九點在老碼頭見。',
  ja: '9時に古い港で会いましょう。',
  fr: 'Rendez-vous à neuf heures au vieux port.',
  es: 'Nos vemos a las nueve en el puerto viejo.',
  pt: 'Nos vemos às nove no porto velho.',
  de: 'Wir treffen uns um neun am alten Hafen.',
})

export const voiceTryLineAdvice = message({
  en: 'Bring a warm coat.',
  'zh-CN': '记得带件厚外套。',
  'zh-TW': '記得帶件厚外套。',
  ja: '暖かい上着を持ってきてください。',
  fr: 'Prenez un manteau chaud.',
  es: 'Trae un abrigo.',
  pt: 'Leve um casaco quente.',
  de: 'Bringt eine warme Jacke mit.',
})

export const voiceTryKeyPlace = message({
  en: 'The fn key is at the bottom left of the keyboard. On some keyboards it shows a globe.',
  'zh-CN': 'fn 键在键盘左下角。有些键盘上印着地球图案。',
  'zh-TW': 'fn 鍵在鍵盤左下角。有些鍵盤上印著地球圖案。',
  ja: 'fnキーはキーボードの左下にあります。地球のマークが付いている場合もあります。',
  fr: 'La touche fn se trouve en bas à gauche du clavier. Elle porte parfois un globe.',
  es: 'La tecla fn está abajo a la izquierda del teclado. En algunos lleva un globo terráqueo.',
  pt: 'A tecla fn fica no canto inferior esquerdo do teclado. Em alguns, ela traz um globo.',
  de: 'Die Taste fn liegt unten links auf der Tastatur. Auf manchen trägt sie einen Globus.',
})

export const voiceTryDone = message({
  en: 'Done',
  'zh-CN': '完成',
  'zh-TW': '完成',
  ja: '完了',
  fr: 'Terminé',
  es: 'Listo',
  pt: 'Concluído',
  de: 'Fertig',
})
