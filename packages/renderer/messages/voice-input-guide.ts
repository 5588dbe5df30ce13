/*
 * Provides the wording of a step-by-step introduction to the voice keyboard, in eight languages.
 * The texts lead from permissions through finding the key, dictating, polishing and rewriting to
 * asking a question, and end with use in other apps. Within a step there are texts for the
 * instruction, the wait, the success and the ways it can go wrong, and the caller picks the one
 * that fits its state. Several texts lean on each other or on something visible beside them, so
 * changing one can make another untrue. Key names and setting names are passed in as finished text
 * and inserted as they are.
 */
import { message } from './message'

export { commonContinue as guideContinue, commonSkip as guideSkip } from './common-words'

/**
 * Both numbers are inserted as given, so step has to count from one: step 2 with steps 4 reads
 * "Step 2 of 4", and the last step reads "Step 4 of 4".
 */
export const guideProgress = message<{ step: number; steps: number }>({
  en: ({ step, steps }) => `Step ${step} of ${steps}`,
  'zh-CN': ({ step, steps }) => `第 ${step} 步，共 ${steps} 步`,
  'zh-TW': ({ step, steps }) => `第 ${step} 步，共 ${steps} 步`,
  // Japanese shortens this to a fraction, ステップ2/4, while the other languages spell out the
  // relation. The arguments are taken by name, so a translation may also place the total before
  // the step.
  ja: ({ step, steps }) => `ステップ${step}/${steps}`,
  fr: ({ step, steps }) => `Étape ${step} sur ${steps}`,
  es: ({ step, steps }) => `Paso ${step} de ${steps}`,
  pt: ({ step, steps }) => `Etapa ${step} de ${steps}`,
  de: ({ step, steps }) => `Schritt ${step} von ${steps}`,
})

export const guideFinish = message({
  en: 'Finish',
  'zh-CN': '完成',
  'zh-TW': '完成',
  ja: '完了',
  fr: 'Terminer',
  es: 'Finalizar',
  pt: 'Concluir',
  de: 'Fertig',
})

/**
 * Makes the same promise as the closing title, that this works in any app. The first heading
 * announces it and the last one confirms it.
 */
export const guidePermTitle = message({
  en: 'Speak in any app',
  'zh-CN': '在任何应用中开口说',
  'zh-TW': '在任何 App 中開口說',
  ja: 'どのアプリでも声で入力',
  fr: 'Parlez dans toutes vos apps',
  es: 'Habla en cualquier app',
  pt: 'Fale em qualquer app',
  de: 'In jeder App sprechen',
})

/**
 * "These two" counts the permissions listed next to the text. The number is part of the wording in
 * every language, so adding or dropping a permission means rewriting this text and the ones below
 * that say both.
 */
export const guidePermPending = message({
  en: 'Allow these two, then try your first sentence.',
  'zh-CN': '允许以下两项，然后试着说第一句话。',
  'zh-TW': '允許以下兩項，然後試著說第一句話。',
  ja: '次の2つを許可して、最初の一文を試しましょう。',
  fr: 'Accordez ces deux autorisations, puis essayez une première phrase.',
  es: 'Permite estas dos cosas y prueba tu primera frase.',
  pt: 'Permita estes dois itens e teste sua primeira frase.',
  de: 'Erlaube diese beiden und sprich dann deinen ersten Satz.',
})

/**
 * Announces the key as the next thing, which ties this text to a guide where the key step directly
 * follows the permissions. Where no key step follows, the texts for permissions alone are the ones
 * to use.
 */
export const guidePermDone = message({
  en: 'Both are allowed. Next comes the key.',
  'zh-CN': '两项都已允许，接下来试试按键。',
  'zh-TW': '兩項都已允許，接下來試試按鍵。',
  ja: 'どちらも許可されました。次はキーを試します。',
  fr: 'Tout est autorisé. Passons à la touche.',
  es: 'Todo está permitido. Ahora, la tecla.',
  pt: 'Tudo permitido. Agora, a tecla.',
  de: 'Beides ist erlaubt. Jetzt kommt die Taste.',
})

/**
 * For someone who has used the voice keyboard before and only has to restore the permissions: it
 * says "works again" and mentions no further step, unlike the pending text of the full guide.
 */
export const guidePermOnlyPending = message({
  en: 'The voice keyboard works again once both are allowed.',
  'zh-CN': '两项都允许后，语音键盘即可恢复使用。',
  'zh-TW': '兩項都允許後，語音鍵盤即可恢復使用。',
  ja: '両方を許可すると、音声キーボードをまた使えます。',
  fr: 'Le clavier vocal refonctionnera une fois les deux autorisations accordées.',
  es: 'El teclado de voz volverá a funcionar cuando permitas ambos.',
  pt: 'O teclado de voz volta a funcionar quando os dois forem permitidos.',
  de: 'Sobald beides erlaubt ist, funktioniert die Sprachtastatur wieder.',
})

/**
 * Closes the permissions-only case. It says "again", so it would read oddly to someone setting up
 * the voice keyboard for the first time.
 */
export const guidePermOnlyDone = message({
  en: 'The voice keyboard is ready again.',
  'zh-CN': '语音键盘已恢复可用。',
  'zh-TW': '語音鍵盤已恢復可用。',
  ja: '音声キーボードをまた使えるようになりました。',
  fr: 'Le clavier vocal est de nouveau prêt.',
  es: 'El teclado de voz vuelve a estar listo.',
  pt: 'O teclado de voz está pronto de novo.',
  de: 'Die Sprachtastatur ist wieder bereit.',
})

export const guideKeyTitle = message({
  en: 'Find your key',
  'zh-CN': '找到你的按键',
  'zh-TW': '找到你的按鍵',
  ja: 'キーを確かめる',
  fr: 'Trouvez votre touche',
  es: 'Encuentra tu tecla',
  pt: 'Encontre sua tecla',
  de: 'Finde deine Taste',
})

/**
 * First of three texts for the key test: this one asks for a press and a release, the next is for
 * while the key is down, and the third confirms the result. With keys "fn" it reads "Press fn,
 * then let go."
 */
export const guideKeyPrompt = message<{ keys: string }>({
  en: ({ keys }) => `Press ${keys}, then let go.`,
  'zh-CN': ({ keys }) => `按下 ${keys}，再松开。`,
  'zh-TW': ({ keys }) => `按下 ${keys}，再放開。`,
  // Japanese sets the key name directly against the particle, whereas the Chinese entries put
  // spaces around it. The spacing is part of each template, so the key name should come without
  // spaces of its own.
  ja: ({ keys }) => `${keys}を押して、離してください。`,
  fr: ({ keys }) => `Appuyez sur ${keys}, puis relâchez.`,
  es: ({ keys }) => `Pulsa ${keys} y suelta.`,
  pt: ({ keys }) => `Pressione ${keys} e solte.`,
  de: ({ keys }) => `Drücke ${keys} und lass wieder los.`,
})

/**
 * Fits only while the key is held down, since it confirms the right key and asks for the release
 * that completes the test. It speaks of one key and takes no name, so it does not repeat which key
 * it was.
 */
export const guideKeyHold = message({
  en: 'That is the one. Now let go.',
  'zh-CN': '就是它，现在松开。',
  'zh-TW': '就是它，現在放開。',
  ja: 'そのキーです。離してください。',
  fr: 'C’est la bonne. Relâchez.',
  es: 'Esa es. Ahora suelta.',
  pt: 'É essa. Agora solte.',
  de: 'Das ist sie. Jetzt loslassen.',
})

/**
 * Speaks of the shortcut rather than a key, so it also holds when the shortcut is a combination of
 * several keys.
 */
export const guideKeyDone = message({
  en: 'The shortcut works.',
  'zh-CN': '快捷键可以使用。',
  'zh-TW': '快速鍵可以使用。',
  ja: 'ショートカットは使えます。',
  fr: 'Le raccourci fonctionne.',
  es: 'El atajo funciona.',
  pt: 'O atalho funciona.',
  de: 'Das Tastenkürzel funktioniert.',
})

/**
 * Describes where fn is found, so it belongs only with a shortcut that uses fn. The globe is
 * mentioned as something some keyboards show, because many have just the letters.
 */
export const guideFnPlace = message({
  en: 'The fn key is at the bottom left of the keyboard. On some keyboards it shows a globe.',
  'zh-CN': 'fn 键在键盘左下角。有些键盘上印着地球图案。',
  'zh-TW': 'fn 鍵在鍵盤左下角。有些鍵盤上印著地球圖案。',
  ja: 'fnキーはキーボードの左下にあります。地球のマークが付いている場合もあります。',
  fr: 'La touche fn se trouve en bas à gauche du clavier. Elle porte parfois un globe.',
  es: 'La tecla fn está abajo a la izquierda del teclado. En algunos lleva un globo terráqueo.',
  pt: 'A tecla fn fica no canto inferior esquerdo do teclado. Em alguns, ela traz um globo.',
  de: 'Die Taste fn liegt unten links auf der Tastatur. Auf manchen trägt sie einen Globus.',
})

/**
 * Tells the right Ctrl key from the left one, and promises that the left one is unaffected. That
 * promise holds only as long as the shortcut reacts to the right key alone.
 */
export const guideRightControlPlace = message({
  en: 'This is the Ctrl key to the right of the space bar. The left one keeps its usual job.',
  'zh-CN': '即空格键右侧的 Ctrl 键。左侧的 Ctrl 键功能不变。',
  'zh-TW': '即空白鍵右側的 Ctrl 鍵。左側的 Ctrl 鍵功能不變。',
  ja: 'スペースキーの右側にあるCtrlキーです。左側のCtrlキーは今までどおり使えます。',
  fr: 'C’est la touche Ctrl à droite de la barre d’espace. Celle de gauche garde son rôle habituel.',
  es: 'Es la tecla Ctrl a la derecha de la barra espaciadora. La izquierda funciona como siempre.',
  pt: 'É a tecla Ctrl à direita da barra de espaço. A da esquerda funciona como sempre.',
  de: 'Das ist die Strg-Taste rechts neben der Leertaste. Die linke behält ihre Aufgabe.',
})

/**
 * One of three hints for a key test that has seen nothing so far. They open with the same sentence
 * and differ in the likely reason, so the choice depends on the shortcut being tested: this one is
 * for the right Ctrl key. All three point to other keys below, which requires the key choices to
 * sit under the hint.
 */
export const guideKeyNoRightControl = message({
  en: 'No key press detected yet. If your keyboard has no right Ctrl key, choose other keys below.',
  'zh-CN': '还没识别到按键。如果键盘没有右 Ctrl 键，请在下方另选按键。',
  'zh-TW': '還沒偵測到按鍵。如果鍵盤沒有右 Ctrl 鍵，請在下方另選按鍵。',
  ja: 'まだキーを検出していません。右Ctrlキーがないキーボードでは、下から別のキーを選んでください。',
  fr: 'Aucune touche détectée. Si votre clavier n’a pas de touche Ctrl à droite, choisissez d’autres touches ci-dessous.',
  es: 'Aún no se detectó ninguna tecla. Si tu teclado no tiene Ctrl derecha, elige otras teclas abajo.',
  pt: 'Nenhuma tecla foi detectada ainda. Se o seu teclado não tem Ctrl direita, escolha outras teclas abaixo.',
  de: 'Noch wurde keine Taste erkannt. Fehlt deiner Tastatur die rechte Strg-Taste, wähle unten andere Tasten.',
})

/**
 * The fn variant of the hint. Many keyboards handle fn in their own hardware and send nothing to
 * the computer, so a press may never be seen however often the user tries. The text therefore
 * offers other keys instead of asking for another attempt.
 */
export const guideKeyNoFn = message({
  en: 'No key press detected yet. Some keyboards do not report the fn key. If yours is one of them, choose other keys below.',
  'zh-CN': '还没识别到按键。有些键盘不会传递 fn，如果是这样，请在下方另选按键。',
  'zh-TW': '還沒偵測到按鍵。有些鍵盤不會傳送 fn，若是如此，請在下方另選按鍵。',
  ja: 'まだキーを検出していません。fnが使えないキーボードでは、下から別のキーを選んでください。',
  fr: 'Aucune touche détectée. Certains claviers ne transmettent pas fn. Dans ce cas, choisissez d’autres touches ci-dessous.',
  es: 'Aún no se detectó ninguna tecla. Algunos teclados no transmiten fn. Si es tu caso, elige otras teclas abajo.',
  pt: 'Nenhuma tecla foi detectada ainda. Alguns teclados não transmitem fn. Se for o caso, escolha outras teclas abaixo.',
  de: 'Noch wurde keine Taste erkannt. Manche Tastaturen geben fn nicht weiter. Wähle dann unten andere Tasten.',
})

/**
 * The general variant, for shortcuts other than fn or right Ctrl. It suggests pressing the keys
 * together, so it assumes a combination: pressing its keys one after another would not count as
 * the shortcut.
 */
export const guideKeyNoResponse = message({
  en: 'No key press detected yet. Press the keys together, or choose others below.',
  'zh-CN': '还没识别到按键。请同时按下这些键，或在下方另选。',
  'zh-TW': '還沒偵測到按鍵。請同時按下這些鍵，或在下方另選。',
  ja: 'まだキーを検出していません。同時に押すか、下から別のキーを選んでください。',
  fr: 'Aucune touche détectée. Appuyez sur les touches ensemble ou choisissez-en d’autres ci-dessous.',
  es: 'Aún no se detectó ninguna tecla. Púlsalas a la vez o elige otras abajo.',
  pt: 'Nenhuma tecla foi detectada ainda. Pressione-as juntas ou escolha outras abaixo.',
  de: 'Noch wurde keine Taste erkannt. Drücke die Tasten zusammen oder wähle unten andere.',
})

/**
 * Differs from the hints above in that the key itself may work but also triggers something else,
 * switching the input source. It therefore offers two ways out, changing the keyboard settings or
 * picking another shortcut, and names the keys so that the user knows which setting to look for.
 */
export const guideKeyConflict = message<{ keys: string }>({
  en: ({ keys }) =>
    `${keys} also switches the input source. Change that in the keyboard settings, or choose other keys below.`,
  'zh-CN': ({ keys }) => `${keys} 还会切换输入法。请在键盘设置中更改，或在下方另选按键。`,
  'zh-TW': ({ keys }) => `${keys} 也會切換輸入方式。請在鍵盤設定中變更，或在下方另選按鍵。`,
  ja: ({ keys }) => `${keys}は入力ソースも切り替えます。キーボード設定で変更するか、下から別のキーを選んでください。`,
  fr: ({ keys }) =>
    `${keys} change aussi la méthode de saisie. Modifiez cela dans les réglages du clavier ou choisissez d’autres touches.`,
  es: ({ keys }) =>
    `${keys} también cambia la fuente de entrada. Cámbialo en los ajustes del teclado o elige otras teclas.`,
  pt: ({ keys }) =>
    `${keys} também troca a fonte de entrada. Mude isso nos ajustes do teclado ou escolha outras teclas.`,
  de: ({ keys }) =>
    `${keys} wechselt auch die Eingabequelle. Ändere das in den Tastatureinstellungen oder wähle andere Tasten.`,
})

/**
 * Labels the choice of keys that the hints above refer to. It names dictation, so it does not
 * cover the keys for asking a question.
 */
export const guideKeyOptions = message({
  en: 'Keys for dictation',
  'zh-CN': '听写按键',
  'zh-TW': '聽寫按鍵',
  ja: 'ディクテーションのキー',
  fr: 'Touches de dictée',
  es: 'Teclas para dictar',
  pt: 'Teclas para ditar',
  de: 'Tasten fürs Diktat',
})

export const guideDictTitle = message({
  en: 'Say your first sentence',
  'zh-CN': '说出第一句话',
  'zh-TW': '說出第一句話',
  ja: '最初の一文を話す',
  fr: 'Dites votre première phrase',
  es: 'Di tu primera frase',
  pt: 'Diga sua primeira frase',
  de: 'Sprich deinen ersten Satz',
})

/**
 * "This" refers to the sample sentence, so the two have to be visible together. The order hold,
 * read, let go matters, because the recording lasts only as long as the keys are held.
 */
export const guideDictPrompt = message<{ keys: string }>({
  en: ({ keys }) => `Hold ${keys}, read this aloud, then let go.`,
  'zh-CN': ({ keys }) => `按住 ${keys}，读出这句话，再松开。`,
  'zh-TW': ({ keys }) => `按住 ${keys}，唸出這句話，再放開。`,
  ja: ({ keys }) => `${keys}を押したまま読み上げ、離してください。`,
  fr: ({ keys }) => `Maintenez ${keys}, lisez ceci à voix haute, puis relâchez.`,
  es: ({ keys }) => `Mantén ${keys}, lee esto en voz alta y suelta.`,
  pt: ({ keys }) => `Segure ${keys}, leia isto em voz alta e solte.`,
  de: ({ keys }) => `Halte ${keys}, lies das hier vor und lass dann los.`,
})

/**
 * The sentence to be read aloud. Its hesitations are on purpose: polishing later claims that the
 * filler words are gone, and without any in the sample there would be no difference to see. A
 * translation needs fillers natural to its own language, such as Äh and ähm in German or えーと and
 * あのー in Japanese.
 */
export const guideDictScript = message({
  en: 'Um, we meet at nine by the, uh, old harbor.',
  'zh-CN': '嗯，我们九点在，那个，老码头见。',
  'zh-TW': '嗯，我們九點在，那個，舊碼頭見。',
  ja: 'えーと、9時に、あのー、古い港で会いましょう。',
  fr: 'Euh, on se retrouve à neuf heures au, euh, vieux port.',
  es: 'Eh, nos vemos a las nueve en el, este, puerto viejo.',
  pt: 'Hum, a gente se encontra às nove no, é, porto velho.',
  de: 'Äh, wir treffen uns um neun am, ähm, alten Hafen.',
})

/**
 * Stands in the place where the dictated text will arrive, which is why it says "here". Unlike the
 * prompt above, it does not refer to the sample sentence, so it still makes sense when that is not
 * in view.
 */
export const guideDictPlaceholder = message<{ keys: string }>({
  en: ({ keys }) => `Hold ${keys} and speak. Your words appear here.`,
  'zh-CN': ({ keys }) => `按住 ${keys} 说话，文字会出现在这里。`,
  'zh-TW': ({ keys }) => `按住 ${keys} 說話，文字會出現在這裡。`,
  ja: ({ keys }) => `${keys}を押したまま話すと、ここに文字が入ります。`,
  fr: ({ keys }) => `Maintenez ${keys} et parlez. Vos mots apparaissent ici.`,
  es: ({ keys }) => `Mantén ${keys} y habla. Tus palabras aparecen aquí.`,
  pt: ({ keys }) => `Segure ${keys} e fale. Suas palavras aparecem aqui.`,
  de: ({ keys }) => `Halte ${keys} und sprich. Deine Worte erscheinen hier.`,
})

export const guidePracticeText = message({
  en: 'Practice text',
  'zh-CN': '练习文字',
  'zh-TW': '練習文字',
  ja: '練習用テキスト',
  fr: 'Texte d’essai',
  es: 'Texto de práctica',
  pt: 'Texto de treino',
  de: 'Übungstext',
})

/**
 * For the time the keys are held. It repeats their name because letting go is what ends the
 * recording, and a user who is busy speaking should not have to look it up.
 */
export const guideListening = message<{ keys: string }>({
  en: ({ keys }) => `Listening. Let go of ${keys} when you are done.`,
  'zh-CN': ({ keys }) => `正在听，说完后松开 ${keys}。`,
  'zh-TW': ({ keys }) => `正在聽，說完後放開 ${keys}。`,
  ja: ({ keys }) => `聞いています。話し終えたら${keys}を離してください。`,
  fr: ({ keys }) => `À l’écoute. Relâchez ${keys} quand vous avez fini.`,
  es: ({ keys }) => `Escuchando. Suelta ${keys} al terminar.`,
  pt: ({ keys }) => `Ouvindo. Solte ${keys} quando terminar.`,
  // German says that the microphone is on instead of translating "Listening" word for word. The
  // second half carries the same instruction as in the other languages.
  de: ({ keys }) => `Das Mikrofon ist an. Lass ${keys} los, wenn du fertig bist.`,
})

export const guideDictThink = message({
  en: 'Writing it down…',
  'zh-CN': '正在转成文字…',
  'zh-TW': '正在轉成文字…',
  ja: '文字にしています…',
  fr: 'Transcription…',
  es: 'Transcribiendo…',
  pt: 'Transcrevendo…',
  de: 'Wird aufgeschrieben…',
})

/**
 * For a press too short to count as speech. It explains holding rather than asking for a repeat,
 * since a user who expects to tap once to start would make the same mistake again.
 */
export const guideDictShort = message<{ keys: string }>({
  en: ({ keys }) => `That was only a tap. Keep holding ${keys} while you speak.`,
  'zh-CN': ({ keys }) => `按的时间太短。说话时请一直按住 ${keys}。`,
  'zh-TW': ({ keys }) => `按的時間太短。說話時請一直按住 ${keys}。`,
  ja: ({ keys }) => `押す時間が短すぎました。話している間は${keys}を押し続けてください。`,
  fr: ({ keys }) => `L’appui était trop bref. Maintenez ${keys} pendant que vous parlez.`,
  es: ({ keys }) => `Fue solo un toque. Mantén ${keys} mientras hablas.`,
  pt: ({ keys }) => `Foi só um toque. Segure ${keys} enquanto fala.`,
  de: ({ keys }) => `Das war nur ein Tippen. Halte ${keys}, solange du sprichst.`,
})

/**
 * For a recording that was taken as a request to the AI instead of a dictation. Two things can
 * cause this, extra keys held or text selected, and the wording rules out both: with keys "fn" it
 * reads "hold only fn, with no text selected".
 */
export const guideDictWrongSlot = message<{ keys: string }>({
  en: ({ keys }) => `That went to the AI. To dictate, hold only ${keys}, with no text selected.`,
  'zh-CN': ({ keys }) => `这次发给了 AI。听写时不要选中文字，只按住 ${keys}。`,
  'zh-TW': ({ keys }) => `這次傳給了 AI。聽寫時不要選取文字，只按住 ${keys}。`,
  ja: ({ keys }) => `AIへの質問になりました。テキストを選択せず、${keys}だけを押してください。`,
  fr: ({ keys }) => `C’est parti vers l’IA. Pour dicter, maintenez seulement ${keys}, sans texte sélectionné.`,
  es: ({ keys }) => `Eso fue a la IA. Para dictar, mantén solo ${keys}, sin texto seleccionado.`,
  pt: ({ keys }) => `Isso foi para a IA. Para ditar, segure só ${keys}, sem texto selecionado.`,
  de: ({ keys }) => `Das ging an die KI. Zum Diktieren hältst du nur ${keys}, ohne markierten Text.`,
})

/**
 * The line break separates what happened from what to check. HTML collapses it into a space unless
 * the element preserves white space, for example with white-space: pre-line. The text blames no
 * one thing for certain and points to the choice of microphone first.
 */
export const guideDictEmpty = message({
  en: 'No text arrived.\nCheck that the right microphone hears you.',
  'zh-CN': '没有收到文字。\n请确认麦克风选对了，并且能收到声音。',
  'zh-TW': '沒有收到文字。\n請確認麥克風選對了，而且收得到聲音。',
  ja: '文字が届きませんでした。\n正しいマイクが声を拾っているか確認してください。',
  fr: 'Aucun texte n’est arrivé.\nVérifiez que le bon micro vous entend.',
  es: 'No llegó ningún texto.\nComprueba que te oye el micrófono correcto.',
  pt: 'Nenhum texto chegou.\nConfira se o microfone certo está ouvindo você.',
  de: 'Es kam kein Text an.\nPrüfe, ob dich das richtige Mikrofon hört.',
})

/**
 * The end of the text above, kept as its own message so that something can be placed between the
 * two. It starts with "Then", so it cannot stand alone.
 */
export const guideDictEmptyClosing = message({
  en: 'Then try again.',
  'zh-CN': '然后再试一次。',
  'zh-TW': '然後再試一次。',
  ja: 'その後、もう一度お試しください。',
  fr: 'Puis réessayez.',
  es: 'Luego inténtalo de nuevo.',
  pt: 'Depois tente de novo.',
  de: 'Versuche es dann noch einmal.',
})

export const guidePolishing = message({
  en: 'Polishing…',
  'zh-CN': '正在润色…',
  'zh-TW': '正在潤飾…',
  ja: '推敲中…',
  fr: 'Peaufinage…',
  es: 'Puliendo…',
  pt: 'Aprimorando…',
  de: 'Wird verfeinert…',
})

/**
 * The value is the name of the polishing switch in the user's language. The text asks the user to
 * turn it on, so it is true only if the switch is off again after the failure.
 */
export const guidePolishFailed = message<{ polish: string }>({
  en: ({ polish }) => `The text was not polished. Turn on ${polish} to try again.`,
  'zh-CN': ({ polish }) => `没能润色。开启${polish}可再试一次。`,
  'zh-TW': ({ polish }) => `無法潤飾。開啟${polish}可再試一次。`,
  ja: ({ polish }) => `推敲できませんでした。${polish}をオンにしてもう一度お試しください。`,
  fr: ({ polish }) => `Le texte n’a pas été peaufiné. Activez ${polish} pour réessayer.`,
  es: ({ polish }) => `No se pulió el texto. Activa ${polish} para reintentarlo.`,
  pt: ({ polish }) => `O texto não foi aprimorado. Ative ${polish} para tentar de novo.`,
  de: ({ polish }) => `Der Text wurde nicht verfeinert. Schalte ${polish} ein, um es erneut zu versuchen.`,
})

/**
 * For a user without a language model: the dictation has worked, but the text is unpolished. It
 * says what polishing would add and avoids calling anything failed, which sets it apart from the
 * message above.
 */
export const guidePolishInvitation = message<{ polish: string }>({
  en: ({ polish }) => `Here are your words. With a language model, ${polish} tidies them up.`,
  'zh-CN': ({ polish }) => `这就是你说的话。有语言模型时，${polish}会把它整理好。`,
  'zh-TW': ({ polish }) => `這就是你說的話。有語言模型時，${polish}會把它整理好。`,
  ja: ({ polish }) => `話した言葉が入りました。言語モデルがあれば、${polish}で整えられます。`,
  fr: ({ polish }) => `Voici vos mots. Avec un modèle de langage, ${polish} les met au propre.`,
  es: ({ polish }) => `Ahí están tus palabras. Con un modelo de lenguaje, ${polish} las pasa a limpio.`,
  pt: ({ polish }) => `Aí estão suas palavras. Com um modelo de linguagem, ${polish} as passa a limpo.`,
  de: ({ polish }) => `Da stehen deine Worte. Mit einem Sprachmodell räumt ${polish} sie auf.`,
})

/**
 * Fits only with the polished text in view and the switch on, because it says that the fillers are
 * gone and asks to leave it on. It also tells the user that the choice lasts beyond the guide.
 */
export const guidePolishOn = message({
  en: 'The filler words are gone, the wording is yours. Leave it on to always dictate this way.',
  'zh-CN': '口误去掉了，措辞还是你的。保持开启，以后都这样听写。',
  'zh-TW': '口誤去掉了，用詞還是你的。保持開啟，以後都這樣聽寫。',
  ja: '言い回しはそのままに、言い間違いが消えました。オンのままにすると常にこうなります。',
  fr: 'Les hésitations ont disparu, les mots restent les vôtres. Gardez cette option activée pour dicter ainsi à chaque fois.',
  es: 'Sin titubeos y con tus palabras. Déjalo activado para dictar siempre así.',
  pt: 'Sem hesitações e com as suas palavras. Deixe ativado para ditar sempre assim.',
  de: 'Die Füllwörter sind weg, der Wortlaut ist deiner. Lass es an, um immer so zu diktieren.',
})

/**
 * Counterpart for the switch being off. It describes the text as spoken, hesitations included, and
 * points to the settings, since the switch in the guide will not be at hand later.
 */
export const guidePolishOff = message({
  en: 'This is the text as you spoke it. You can change that later in the settings.',
  'zh-CN': '这是你原本说的话，之后可在设置中更改。',
  'zh-TW': '這是你原本說的話，之後可在設定中變更。',
  ja: '話したままのテキストです。あとで設定から変更できます。',
  fr: 'Voici le texte tel que vous l’avez dit. Vous pourrez changer cela dans les réglages.',
  es: 'Este es el texto tal como lo dijiste. Puedes cambiarlo luego en los ajustes.',
  pt: 'Este é o texto como você falou. Dá para mudar isso depois nos ajustes.',
  de: 'Das ist der Text, wie du ihn gesprochen hast. Du kannst das später in den Einstellungen ändern.',
})

export const guideRewriteTitle = message({
  en: 'Rewrite by voice',
  'zh-CN': '用语音改写',
  'zh-TW': '用語音改寫',
  ja: '声で書き直す',
  fr: 'Réécrivez à la voix',
  es: 'Reescribe con la voz',
  pt: 'Reescreva com a voz',
  de: 'Per Stimme umformulieren',
})

/**
 * The text to be rewritten. The news comes in the first sentence and the reasons fill the rest, so
 * a request for a shorter version has something obvious to cut and the result is easy to judge. A
 * translation should keep that proportion.
 */
export const guideRewriteDraft = message({
  en: 'The meeting moves to Friday at ten. I am writing to let you know this because the room is taken on Thursday, and because several of us are traveling that day anyway.',
  'zh-CN': '会议改到周五十点。之所以特地告诉大家，是因为周四会议室已经有人用了，而且那天我们有好几个人本来也要出差。',
  'zh-TW': '會議改到週五十點。之所以特地告訴大家，是因為週四會議室已經有人使用，而且那天我們有好幾個人本來也要出差。',
  ja: '会議は金曜日の10時に変更します。木曜日は会議室が埋まっており、その日はもともと何人かが出張の予定でもあるため、ご連絡しました。',
  fr: 'La réunion passe à vendredi dix heures. Je vous écris pour vous le dire parce que la salle est prise jeudi, et que plusieurs d’entre nous sont de toute façon en déplacement ce jour-là.',
  es: 'La reunión pasa al viernes a las diez. Les escribo para avisar porque la sala está ocupada el jueves y porque, de todos modos, varios estamos de viaje ese día.',
  pt: 'A reunião passa para sexta às dez. Escrevo para avisar porque a sala está ocupada na quinta e porque, de qualquer forma, vários de nós estarão viajando nesse dia.',
  de: 'Das Treffen rutscht auf Freitag um zehn. Ich schreibe euch das, weil der Raum am Donnerstag belegt ist und weil einige von uns an dem Tag ohnehin unterwegs sind.',
})

/**
 * This is what the user says, not what the guide says to the user. That is why French uses the
 * familiar "Fais" although the guide itself addresses the reader as vous.
 */
export const guideRewriteScript = message({
  en: 'Make it shorter.',
  'zh-CN': '改短一点。',
  'zh-TW': '改短一點。',
  ja: 'もっと短くして。',
  fr: 'Fais plus court.',
  es: 'Hazlo más corto.',
  pt: 'Deixe mais curto.',
  de: 'Mach es kürzer.',
})

/**
 * Assumes that text is already selected. While nothing is, the text below that asks for a
 * selection comes first, since the selection is what turns the spoken words into an instruction
 * for a rewrite.
 */
export const guideRewritePrompt = message<{ keys: string }>({
  en: ({ keys }) => `With the text selected, hold ${keys} and say what should change.`,
  'zh-CN': ({ keys }) => `选中文字后，按住 ${keys}，说出要怎么改。`,
  'zh-TW': ({ keys }) => `選取文字後，按住 ${keys}，說出要怎麼改。`,
  ja: ({ keys }) => `テキストを選択したまま${keys}を押し、どう変えるか話してください。`,
  fr: ({ keys }) => `Le texte étant sélectionné, maintenez ${keys} et dites ce qui doit changer.`,
  es: ({ keys }) => `Con el texto seleccionado, mantén ${keys} y di qué debe cambiar.`,
  pt: ({ keys }) => `Com o texto selecionado, segure ${keys} e diga o que deve mudar.`,
  de: ({ keys }) => `Halte bei markiertem Text ${keys} und sag, was sich ändern soll.`,
})

/**
 * Names no keys, so the user does one thing at a time: select first, then hold and speak.
 */
export const guideRewritePick = message({
  en: 'Select the text that should change.',
  'zh-CN': '选中要修改的文字。',
  'zh-TW': '選取要修改的文字。',
  ja: '変更するテキストを選択してください。',
  fr: 'Sélectionnez le texte à modifier.',
  es: 'Selecciona el texto que debe cambiar.',
  pt: 'Selecione o texto que deve mudar.',
  de: 'Markiere den Text, der sich ändern soll.',
})

/**
 * For keys held without a selection. It gives both steps in order, because holding the keys again
 * without selecting first would end the same way.
 */
export const guideRewriteNoSelection = message<{ keys: string }>({
  en: ({ keys }) => `Nothing was selected. Select text first, then hold ${keys}.`,
  'zh-CN': ({ keys }) => `没有选中文字。请先选中，再按住 ${keys}。`,
  'zh-TW': ({ keys }) => `沒有選取文字。請先選取，再按住 ${keys}。`,
  ja: ({ keys }) => `何も選択されていません。テキストを選択してから${keys}を押してください。`,
  fr: ({ keys }) => `Rien n’était sélectionné. Sélectionnez du texte, puis maintenez ${keys}.`,
  es: ({ keys }) => `No había nada seleccionado. Selecciona texto y luego mantén ${keys}.`,
  pt: ({ keys }) => `Nada estava selecionado. Selecione o texto e depois segure ${keys}.`,
  de: ({ keys }) => `Es war nichts markiert. Markiere erst Text und halte dann ${keys}.`,
})

export const guideRewriteThink = message({
  en: 'Rewriting…',
  'zh-CN': '正在改写…',
  'zh-TW': '正在改寫…',
  ja: '書き直しています…',
  fr: 'Réécriture…',
  es: 'Reescribiendo…',
  pt: 'Reescrevendo…',
  de: 'Wird umformuliert…',
})

/**
 * Mentions neither rewriting nor asking, so it can serve both. The likely cause it gives is
 * letting go too early, which cuts off the sentence.
 */
export const guideNoResult = message<{ keys: string }>({
  en: ({ keys }) => `There was no result. Keep holding ${keys} until you have said all of it.`,
  'zh-CN': ({ keys }) => `没有得到结果。说这句话时请一直按住 ${keys}。`,
  'zh-TW': ({ keys }) => `沒有得到結果。說這句話時請一直按住 ${keys}。`,
  ja: ({ keys }) => `結果が得られませんでした。話す間は${keys}を押し続けてください。`,
  fr: ({ keys }) => `Cela n’a rien donné. Maintenez ${keys} pendant toute la phrase.`,
  es: ({ keys }) => `No hubo resultado. Mantén ${keys} mientras dices toda la frase.`,
  pt: ({ keys }) => `Não houve resultado. Segure ${keys} enquanto diz a frase toda.`,
  de: ({ keys }) => `Dabei kam nichts heraus. Halte ${keys}, während du den ganzen Satz sagst.`,
})

/**
 * The request was answered, but beside the text and not in it. The card has to be closed and the
 * text selected again before another try, so the steps are listed in that order. For a question,
 * the card is the right place for the result.
 */
export const guideRewriteCard = message({
  en: 'The result is in a card instead of the text. Close it, select the text and try again.',
  'zh-CN': '结果显示在卡片里，没有替换文字。请关闭卡片，选中文字再试一次。',
  'zh-TW': '結果顯示在卡片裡，沒有取代文字。請關閉卡片，選取文字再試一次。',
  ja: '結果はカードに表示されました。カードを閉じ、テキストを選択してもう一度お試しください。',
  fr: 'Le résultat est dans une carte et non dans le texte. Fermez-la, sélectionnez le texte et réessayez.',
  es: 'El resultado está en una tarjeta y no en el texto. Ciérrala, selecciona el texto e inténtalo de nuevo.',
  pt: 'O resultado está num cartão, não no texto. Feche-o, selecione o texto e tente de novo.',
  de: 'Das Ergebnis steht in einer Karte statt im Text. Schließe sie, markiere den Text und versuche es erneut.',
})

/**
 * "In place" holds only when the selected text itself was replaced. If the result landed in a
 * card, the message above is the one to show.
 */
export const guideRewriteDone = message({
  en: 'Rewritten in place. This works on selected text in any app.',
  'zh-CN': '已就地改写。在任何应用中选中文字都能这样做。',
  'zh-TW': '已就地改寫。在任何 App 中選取文字都能這樣做。',
  ja: 'その場で書き直しました。どのアプリの選択テキストでも使えます。',
  fr: 'Réécrit sur place. Cela fonctionne avec le texte sélectionné dans toutes vos apps.',
  es: 'Reescrito en su sitio. Funciona con el texto seleccionado de cualquier app.',
  pt: 'Reescrito no lugar. Funciona com o texto selecionado de qualquer app.',
  de: 'An Ort und Stelle umformuliert. Das geht mit markiertem Text in jeder App.',
})

export const guideAskTitle = message({
  en: 'Ask a question',
  'zh-CN': '问一个问题',
  'zh-TW': '問一個問題',
  ja: '質問する',
  fr: 'Posez une question',
  es: 'Haz una pregunta',
  pt: 'Faça uma pergunta',
  de: 'Stell eine Frage',
})

/**
 * Built like the dictation prompt, with "this" standing for the sample question, which has to be
 * visible as well. The keys passed in are those for asking, not those for dictating.
 */
export const guideAskPrompt = message<{ keys: string }>({
  en: ({ keys }) => `Hold ${keys}, ask this, then let go.`,
  'zh-CN': ({ keys }) => `按住 ${keys}，问出这句话，再松开。`,
  'zh-TW': ({ keys }) => `按住 ${keys}，問出這句話，再放開。`,
  ja: ({ keys }) => `${keys}を押したまま質問し、離してください。`,
  fr: ({ keys }) => `Maintenez ${keys}, posez cette question, puis relâchez.`,
  es: ({ keys }) => `Mantén ${keys}, pregunta esto y suelta.`,
  pt: ({ keys }) => `Segure ${keys}, pergunte isto e solte.`,
  de: ({ keys }) => `Halte ${keys}, stell diese Frage und lass dann los.`,
})

/**
 * A question about the user's own notes. It can be answered even if there are none, so the step
 * does not depend on existing content.
 */
export const guideAskScript = message({
  en: 'What notes do I have?',
  'zh-CN': '我有哪些笔记？',
  'zh-TW': '我有哪些筆記？',
  ja: 'どんなノートがある？',
  fr: 'Quelles notes ai-je ?',
  es: '¿Qué notas tengo?',
  pt: 'Quais notas eu tenho?',
  de: 'Welche Notizen habe ich?',
})

export const guideAskThink = message({
  en: 'Looking for the answer…',
  'zh-CN': '正在寻找答案…',
  'zh-TW': '正在尋找答案…',
  ja: '答えを探しています…',
  fr: 'Recherche de la réponse…',
  es: 'Buscando la respuesta…',
  pt: 'Buscando a resposta…',
  de: 'Die Antwort wird gesucht…',
})

/**
 * Mirror image of the text for a dictation that went to the AI: this time the words were taken as
 * dictation. Here the keys are those for asking, so passing the dictation keys would send the user
 * into the same mistake again.
 */
export const guideAskWrongSlot = message<{ keys: string }>({
  en: ({ keys }) => `That was a dictation. To ask, hold ${keys}.`,
  'zh-CN': ({ keys }) => `这次是听写。提问请按住 ${keys}。`,
  'zh-TW': ({ keys }) => `這次是聽寫。提問請按住 ${keys}。`,
  ja: ({ keys }) => `ディクテーションになりました。質問するには${keys}を押してください。`,
  fr: ({ keys }) => `C’était une dictée. Pour poser une question, maintenez ${keys}.`,
  es: ({ keys }) => `Eso fue un dictado. Para preguntar, mantén ${keys}.`,
  pt: ({ keys }) => `Isso foi um ditado. Para perguntar, segure ${keys}.`,
  de: ({ keys }) => `Das war ein Diktat. Zum Fragen hältst du ${keys}.`,
})

/**
 * Tells the user where to look, because an answer does not appear in the text field as dictated
 * words do.
 */
export const guideAskCard = message({
  en: 'The answer is in the card.',
  'zh-CN': '答案在卡片里。',
  'zh-TW': '答案在卡片裡。',
  ja: '答えはカードに表示されます。',
  fr: 'La réponse est dans la carte.',
  es: 'La respuesta está en la tarjeta.',
  pt: 'A resposta está no cartão.',
  de: 'Die Antwort steht in der Karte.',
})

export const guideAskDone = message({
  en: 'You can ask like this wherever you are working.',
  'zh-CN': '无论在哪里工作，都能这样提问。',
  'zh-TW': '無論在哪裡工作，都能這樣提問。',
  ja: 'どこで作業していても、このように質問できます。',
  fr: 'Vous pouvez poser une question ainsi, où que vous travailliez.',
  es: 'Puedes preguntar así dondequiera que trabajes.',
  pt: 'Você pode perguntar assim onde estiver trabalhando.',
  de: 'So kannst du überall fragen, wo du gerade arbeitest.',
})

/**
 * "These keys" refers to keys pictured next to the caption, so no name is passed in. "Together"
 * matters because holding only some of them would not be the shortcut for asking.
 */
export const guideAskCaption = message({
  en: 'Hold these keys together',
  'zh-CN': '同时按住这些键',
  'zh-TW': '同時按住這些鍵',
  ja: '同時に押し続けます',
  fr: 'Maintenez ces touches ensemble',
  es: 'Mantén estas teclas a la vez',
  pt: 'Segure estas teclas juntas',
  de: 'Halte diese Tasten zusammen',
})

/**
 * Replaces the caption once the answer is there. Spanish and Portuguese use the feminine
 * Respondida to agree with the word for question, pregunta and pergunta.
 */
export const guideAskCaptionDone = message({
  en: 'Answered',
  'zh-CN': '已回答',
  'zh-TW': '已回答',
  ja: '回答しました',
  fr: 'Réponse reçue',
  es: 'Respondida',
  pt: 'Respondida',
  de: 'Beantwortet',
})

export const guideUnlockTitle = message({
  en: 'Now in every app',
  'zh-CN': '现在，处处可用',
  'zh-TW': '現在，處處可用',
  ja: 'これで、どのアプリでも',
  fr: 'Désormais dans toutes vos apps',
  es: 'Ahora, en cualquier app',
  pt: 'Agora, em qualquer app',
  de: 'Ab jetzt in jeder App',
})

/**
 * Sums up dictation for use outside the guide. Clicking into a text field comes first, since the
 * spoken words need a place to go.
 */
export const guideUnlockText = message<{ keys: string }>({
  en: ({ keys }) => `Click into any text field, hold ${keys} and speak.`,
  'zh-CN': ({ keys }) => `点进任意文本框，按住 ${keys} 开口说。`,
  'zh-TW': ({ keys }) => `點進任何文字欄位，按住 ${keys} 開口說。`,
  ja: ({ keys }) => `入力欄をクリックし、${keys}を押したまま話してください。`,
  fr: ({ keys }) => `Cliquez dans un champ de texte, maintenez ${keys} et parlez.`,
  es: ({ keys }) => `Haz clic en un campo de texto, mantén ${keys} y habla.`,
  pt: ({ keys }) => `Clique num campo de texto, segure ${keys} e fale.`,
  de: ({ keys }) => `Klicke in ein Textfeld, halte ${keys} und sprich.`,
})

/**
 * Both values are names in the user's language: the spoken language, and the heading of the
 * settings section where it can be changed. The section name must match that heading exactly, or
 * the user will look for something that is not there.
 */
export const guideDictLanguage = message<{ language: string; section: string }>({
  en: ({ language, section }) => `Spoken language: ${language}. To change it, open the settings under “${section}”.`,
  'zh-CN': ({ language, section }) => `听写语言：${language}。可在设置的「${section}」中更改。`,
  'zh-TW': ({ language, section }) => `聽寫語言：${language}。可在設定的「${section}」中變更。`,
  ja: ({ language, section }) => `話す言語：${language}。設定の「${section}」で変更できます。`,
  // Quotation marks belong to the template and follow the language: guillemets with inner spaces
  // in French, „ and “ in German, corner brackets in Chinese and Japanese. The section name must
  // therefore come without quotes.
  fr: ({ language, section }) =>
    `Langue parlée : ${language}. Pour la changer, ouvrez « ${section} » dans les réglages.`,
  es: ({ language, section }) => `Idioma hablado: ${language}. Para cambiarlo, abre “${section}” en los ajustes.`,
  pt: ({ language, section }) => `Idioma falado: ${language}. Para mudar, abra “${section}” nos Ajustes.`,
  de: ({ language, section }) =>
    `Gesprochene Sprache: ${language}. Ändern kannst du sie in den Einstellungen unter „${section}“.`,
})
