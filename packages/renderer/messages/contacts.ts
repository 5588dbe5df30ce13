/*
 * Holds the interface texts for contacts in eight languages: the list with its search and sorting,
 * the form with its photo, deletion, and what to say when saving goes wrong. Each export is the
 * result of message, which takes one entry per language. An entry is a plain string, or a function
 * when the text has values to fill in, and then the type argument fixes which values the caller
 * passes. The language is read when a message is called, so call it while drawing; a text kept
 * from an earlier call stays in the old language.
 */
import { message, plural } from './message'

export const contactsSearch = message({
  en: 'Search contacts',
  'zh-CN': '搜索联系人',
  'zh-TW': '搜尋聯絡人',
  ja: '連絡先を検索',
  fr: 'Rechercher un contact',
  es: 'Buscar contactos',
  pt: 'Buscar contatos',
  de: 'Kontakte suchen',
})

export const contactsByName = message({
  en: 'By name',
  'zh-CN': '按名字',
  'zh-TW': '依姓名',
  ja: '名前順',
  fr: 'Par nom',
  es: 'Por nombre',
  pt: 'Por nome',
  de: 'Nach Name',
})

/**
 * Notes are what the user writes and records in the app, the same thing contactNoteCount counts.
 * The remarks field of a contact has another word in most languages, see contactNotesTooLong.
 */
export const contactsByUse = message({
  en: 'By number of notes',
  'zh-CN': '按笔记数量',
  'zh-TW': '依筆記數量',
  ja: 'ノートの数順',
  fr: 'Par nombre de notes',
  es: 'Por número de notas',
  pt: 'Por número de notas',
  de: 'Nach Zahl der Notizen',
})

export const contactsFrequent = message({
  en: 'Mentioned most often',
  'zh-CN': '常用',
  'zh-TW': '常用',
  ja: 'よく登場する人',
  fr: 'Les plus présents',
  es: 'Los más frecuentes',
  pt: 'Mais frequentes',
  de: 'Am häufigsten genannt',
})

export const contactAdd = message({
  en: 'Add contact',
  'zh-CN': '添加联系人',
  'zh-TW': '新增聯絡人',
  ja: '連絡先を追加',
  fr: 'Ajouter un contact',
  es: 'Añadir contacto',
  pt: 'Adicionar contato',
  de: 'Kontakt hinzufügen',
})

export const contactEdit = message({
  en: 'Edit contact',
  'zh-CN': '编辑联系人',
  'zh-TW': '編輯聯絡人',
  ja: '連絡先を編集',
  fr: 'Modifier le contact',
  es: 'Editar contacto',
  pt: 'Editar contato',
  de: 'Kontakt bearbeiten',
})

export const contactDelete = message({
  en: 'Delete contact',
  'zh-CN': '删除联系人',
  'zh-TW': '刪除聯絡人',
  ja: '連絡先を削除',
  fr: 'Supprimer le contact',
  es: 'Eliminar contacto',
  pt: 'Excluir contato',
  de: 'Kontakt löschen',
})

/**
 * The name goes into the text exactly as passed, so an empty one leaves a bare pair of quotation
 * marks. The marks belong to each language: "Ana" gives Delete “Ana”? in English and „Ana“
 * löschen? in German. The caller must therefore pass the name without quotation marks of its own.
 */
export const contactDeleteTitle = message<{ name: string }>({
  en: ({ name }) => `Delete “${name}”?`,
  'zh-CN': ({ name }) => `删除「${name}」？`,
  'zh-TW': ({ name }) => `要刪除「${name}」嗎？`,
  ja: ({ name }) => `「${name}」を削除しますか？`,
  fr: ({ name }) => `Supprimer « ${name} » ?`,
  // Spanish puts "el contacto" before the name, so the name merely labels that noun and the
  // sentence needs no personal "a", which a person as direct object would call for.
  es: ({ name }) => `¿Eliminar el contacto “${name}”?`,
  pt: ({ name }) => `Excluir “${name}”?`,
  de: ({ name }) => `„${name}“ löschen?`,
})

/**
 * Tells the user what deletion leaves alone and what it takes away: the notes and recordings stay,
 * the speaker's name goes. If deletion ever removes more or less than that, this text has to
 * change in all languages with it.
 */
export const contactDeleteDescription = message({
  en: 'Your notes and recordings stay, but no longer name this contact as a speaker.',
  'zh-CN': '笔记和录音会保留，但不再显示此联系人为说话人。',
  'zh-TW': '筆記和錄音會保留，但不再將這位聯絡人顯示為發言者。',
  ja: 'ノートと録音は残りますが、話者としての名前は表示されなくなります。',
  fr: 'Vos notes et enregistrements restent, mais ne citent plus ce contact comme intervenant.',
  es: 'Tus notas y grabaciones se conservan, pero ya no nombran a este contacto como hablante.',
  pt: 'Suas notas e gravações continuam, mas não citam mais este contato como falante.',
  de: 'Notizen und Aufnahmen bleiben, nennen den Kontakt aber nicht mehr als Sprecher.',
})

/**
 * Speaks about the state of the list, that the contact is still there, while contactDeleteFailed
 * speaks about the deletion itself. Show it only when the list is known to hold the contact, or
 * the text is untrue.
 */
export const contactDeleteUnconfirmed = message({
  en: 'The contact is still in your list. Try again.',
  'zh-CN': '联系人仍在列表中，请重试。',
  'zh-TW': '聯絡人仍在清單中，請再試一次。',
  ja: '連絡先はまだ一覧にあります。もう一度お試しください。',
  fr: 'Le contact est toujours dans votre liste. Réessayez.',
  es: 'El contacto sigue en tu lista. Inténtalo de nuevo.',
  pt: 'O contato ainda está na sua lista. Tente de novo.',
  de: 'Der Kontakt steht noch in deiner Liste. Versuche es erneut.',
})

/**
 * Claims that nothing was deleted, so it does not fit a case where the outcome is unknown.
 */
export const contactDeleteFailed = message({
  en: 'The contact was not deleted. Try again.',
  'zh-CN': '没能删除联系人，请重试。',
  'zh-TW': '無法刪除聯絡人，請再試一次。',
  ja: '連絡先を削除できませんでした。もう一度お試しください。',
  fr: 'Le contact n’a pas été supprimé. Réessayez.',
  es: 'No se eliminó el contacto. Inténtalo de nuevo.',
  pt: 'O contato não foi excluído. Tente de novo.',
  de: 'Der Kontakt wurde nicht gelöscht. Versuche es erneut.',
})

/**
 * The five European languages choose between two forms through plural, so a count of 1 gives "1
 * note" and 3 gives "3 notes". Chinese and Japanese nouns do not change with number, so those
 * entries need only the number and a counter word. The number is written without separators: 1200
 * becomes "1200 notes".
 */
export const contactNoteCount = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: `${count} note`, other: `${count} notes` }),
  'zh-CN': ({ count }) => `${count} 条笔记`,
  'zh-TW': ({ count }) => `${count} 則筆記`,
  ja: ({ count }) => `${count}件のノート`,
  // The words equal the English ones, but the language passed to plural must stay "fr": French
  // treats 0 as singular, English as plural. In each entry the first argument has to match the
  // entry's own key.
  fr: ({ count }) => plural('fr', count, { one: `${count} note`, other: `${count} notes` }),
  es: ({ count }) => plural('es', count, { one: `${count} nota`, other: `${count} notas` }),
  pt: ({ count }) => plural('pt', count, { one: `${count} nota`, other: `${count} notas` }),
  de: ({ count }) => plural('de', count, { one: `${count} Notiz`, other: `${count} Notizen` }),
})

export const contactPhoto = message({
  en: 'Photo',
  'zh-CN': '照片',
  'zh-TW': '照片',
  ja: '写真',
  fr: 'Photo',
  es: 'Foto',
  pt: 'Foto',
  de: 'Foto',
})

export const contactChoosePhoto = message({
  en: 'Choose photo',
  'zh-CN': '选择照片',
  'zh-TW': '選擇照片',
  ja: '写真を選択',
  fr: 'Choisir une photo',
  es: 'Elegir foto',
  pt: 'Escolher foto',
  de: 'Foto auswählen',
})

/**
 * Removing a photo uses a milder verb than deleting a contact in each language, such as
 * "entfernen" against "löschen" in German. Keep the two apart when rewording, so that taking off a
 * photo does not sound like losing the contact.
 */
export const contactRemovePhoto = message({
  en: 'Remove photo',
  'zh-CN': '移除照片',
  'zh-TW': '移除照片',
  ja: '写真を外す',
  fr: 'Retirer la photo',
  es: 'Quitar foto',
  pt: 'Remover foto',
  de: 'Foto entfernen',
})

/**
 * Promises that the input is still there, so the form must keep its values when saving fails and
 * must not reset or close before this is shown.
 */
export const contactSaveFailed = message({
  en: 'The contact was not saved. What you entered is still here.',
  'zh-CN': '没能保存联系人，填写的内容仍在这里。',
  'zh-TW': '無法儲存聯絡人，填寫的內容仍在這裡。',
  ja: '連絡先を保存できませんでした。入力した内容は残っています。',
  fr: 'Le contact n’a pas été sauvegardé. Votre saisie est toujours là.',
  es: 'No se guardó el contacto. Lo que escribiste sigue aquí.',
  pt: 'O contato não foi salvo. O que você digitou continua aqui.',
  de: 'Der Kontakt wurde nicht gespeichert. Deine Eingaben sind noch da.',
})

/**
 * For a save whose outcome is unknown: it may have worked. The advice to save again holds only as
 * long as repeating the save cannot create a second contact, so the saving code has to keep that
 * promise. French and German say just "il" and "er" for the contact, so the text should stand
 * where it is clear what is meant.
 */
export const contactSaveUncertain = message({
  en: 'The contact may have been saved all the same. Save again to find out: nothing is added twice.',
  'zh-CN': '联系人可能已经保存。再次保存即可确认，不会重复添加。',
  'zh-TW': '聯絡人可能已經儲存。再次儲存即可確認，不會重複新增。',
  ja: '保存できている可能性もあります。もう一度保存すると確認できます。二重には追加されません。',
  fr: 'Il est peut-être sauvegardé malgré tout. Sauvegardez à nouveau pour le vérifier : rien n’est ajouté deux fois.',
  es: 'Puede que se haya guardado de todos modos. Guarda otra vez para comprobarlo: nada se añade dos veces.',
  pt: 'Talvez tenha sido salvo mesmo assim. Salve de novo para conferir: nada é adicionado duas vezes.',
  de: 'Vielleicht wurde er trotzdem gespeichert. Speichere erneut, um es zu prüfen: Nichts wird doppelt angelegt.',
})

/**
 * Says that the contact is absent from the list, without saying why, and like contactSaveFailed it
 * relies on the form keeping its input.
 */
export const contactNotCreated = message({
  en: 'The contact is not in your list. What you entered is still here.',
  'zh-CN': '列表中没有这位联系人，填写的内容仍在这里。',
  'zh-TW': '清單中沒有這位聯絡人，填寫的內容仍在這裡。',
  ja: '連絡先が一覧にありません。入力した内容は残っています。',
  fr: 'Le contact n’est pas dans votre liste. Votre saisie est toujours là.',
  es: 'El contacto no está en tu lista. Lo que escribiste sigue aquí.',
  pt: 'O contato não está na sua lista. O que você digitou continua aqui.',
  de: 'Der Kontakt steht nicht in deiner Liste. Deine Eingaben sind noch da.',
})

/**
 * Unlike contactAdd, this label says "again", so it only makes sense after an earlier attempt to
 * add the same contact.
 */
export const contactCreateAgain = message({
  en: 'Add again',
  'zh-CN': '重新添加',
  'zh-TW': '再新增一次',
  ja: 'もう一度追加',
  fr: 'Ajouter à nouveau',
  es: 'Añadir otra vez',
  pt: 'Adicionar de novo',
  de: 'Erneut hinzufügen',
})

/**
 * These notes are the remarks field of a contact, not the notes of the app; the other languages
 * use a separate word, such as "Anmerkungen" here and "Notizen" in contactNoteCount. The length is
 * the whole current length, not the excess: a max of 500 and a length of 512 give "Notes can have
 * up to 500 characters. There are 512 now."
 */
export const contactNotesTooLong = message<{ max: number; length: number }>({
  en: ({ max, length }) => `Notes can have up to ${max} characters. There are ${length} now.`,
  'zh-CN': ({ max, length }) => `备注最多 ${max} 个字符，现在有 ${length} 个。`,
  'zh-TW': ({ max, length }) => `備註最多 ${max} 個字元，現在有 ${length} 個。`,
  ja: ({ max, length }) => `備考は${max}文字までです。今は${length}文字あります。`,
  fr: ({ max, length }) => `Les remarques comptent au plus ${max} caractères. Il y en a ${length} pour l’instant.`,
  es: ({ max, length }) => `Las observaciones admiten hasta ${max} caracteres. Ahora hay ${length}.`,
  pt: ({ max, length }) => `As observações podem ter até ${max} caracteres. Agora há ${length}.`,
  de: ({ max, length }) => `Anmerkungen haben höchstens ${max} Zeichen. Im Moment sind es ${length}.`,
})

/**
 * Deletion on another device is given only as a possibility, because the absence of the contact
 * does not prove its cause.
 */
export const contactGone = message({
  en: 'This contact is no longer in your list. It may have been deleted on another device.',
  'zh-CN': '列表中已没有这位联系人，可能已在其他设备上删除。',
  'zh-TW': '清單中已沒有這位聯絡人，可能已在其他裝置上刪除。',
  ja: 'この連絡先は一覧にありません。別のデバイスで削除された可能性があります。',
  fr: 'Ce contact n’est plus dans votre liste. Il a peut-être été supprimé sur un autre appareil.',
  es: 'Este contacto ya no está en tu lista. Puede que se haya eliminado en otro dispositivo.',
  pt: 'Este contato não está mais na sua lista. Talvez tenha sido excluído em outro dispositivo.',
  de: 'Dieser Kontakt steht nicht mehr in deiner Liste. Vielleicht wurde er auf einem anderen Gerät gelöscht.',
})

/**
 * The caller joins the field names into one string beforehand, in the current language and with
 * that language's separators. "name, photo" gives "Not saved yet: name, photo. Save again." An
 * empty string would leave a gap after the colon, so show this only when at least one field is
 * unsaved.
 */
export const contactNotSaved = message<{ fields: string }>({
  en: ({ fields }) => `Not saved yet: ${fields}. Save again.`,
  'zh-CN': ({ fields }) => `尚未保存：${fields}。请再次保存。`,
  'zh-TW': ({ fields }) => `尚未儲存：${fields}。請再次儲存。`,
  ja: ({ fields }) => `まだ保存されていません：${fields}。もう一度保存してください。`,
  fr: ({ fields }) => `Pas encore sauvegardé : ${fields}. Sauvegardez à nouveau.`,
  es: ({ fields }) => `Sin guardar todavía: ${fields}. Guarda otra vez.`,
  pt: ({ fields }) => `Ainda não salvo: ${fields}. Salve de novo.`,
  de: ({ fields }) => `Noch nicht gespeichert: ${fields}. Speichere erneut.`,
})

/**
 * The sample name is chosen per language rather than translated, so code must not compare it with
 * a fixed name.
 */
export const contactsSampleName = message({
  en: 'Marit',
  'zh-CN': '林晓',
  'zh-TW': '林曉',
  ja: '美咲',
  fr: 'Camille',
  es: 'Lucía',
  pt: 'Helena',
  de: 'Marit',
})

/**
 * Each language tells the same small scene, a lock that opens at six ahead of the tide. It is
 * example speech, so a new language needs a natural spoken sentence more than a literal
 * translation.
 */
export const contactsSampleSentence = message({
  en: 'The lock opens at six, before the tide turns.',
  'zh-CN': '六点开闸，赶在退潮之前。',
  'zh-TW': '六點開閘，趕在退潮之前。',
  ja: '水門は6時に開きます。潮が変わる前に。',
  fr: 'L’écluse ouvre à six heures, avant la marée.',
  es: 'La esclusa abre a las seis, antes de que cambie la marea.',
  pt: 'A eclusa abre às seis, antes de a maré virar.',
  de: 'Die Schleuse öffnet um sechs, bevor die Flut kippt.',
})

export const contactsEmpty = message({
  en: 'Contacts give the speakers in your recordings a name.',
  'zh-CN': '有了联系人，录音里的说话人就有了名字。',
  'zh-TW': '有了聯絡人，錄音裡的發言者就有了名字。',
  ja: '連絡先を追加すると、録音の話者に名前が付きます。',
  fr: 'Les contacts donnent un nom aux intervenants de vos enregistrements.',
  es: 'Los contactos dan nombre a quienes hablan en tus grabaciones.',
  pt: 'Os contatos dão nome a quem fala nas suas gravações.',
  de: 'Kontakte geben den Sprechern in deinen Aufnahmen einen Namen.',
})

export const contactsNoMatch = message({
  en: 'No contact found',
  'zh-CN': '未找到联系人',
  'zh-TW': '找不到聯絡人',
  ja: '連絡先が見つかりません',
  fr: 'Aucun contact trouvé',
  es: 'No se encontró ningún contacto',
  pt: 'Nenhum contato encontrado',
  de: 'Kein Kontakt gefunden',
})

/**
 * Names the fields a search looks through, and says that a part of one is enough. It has to stay
 * in step with what the search really covers. "Address" means the email address, as several of the
 * other languages spell out, and "notes" means the remarks field of the contact.
 */
export const contactsNoMatchHint = message({
  en: 'Try a part of the name, address, number or notes.',
  'zh-CN': '可以试试名字、邮箱、号码或备注的一部分。',
  'zh-TW': '可以試試姓名、電子郵件、號碼或備註的一部分。',
  ja: '名前、メールアドレス、番号、備考の一部で試してください。',
  fr: 'Essayez une partie du nom, de l’adresse, du numéro ou des remarques.',
  es: 'Prueba con parte del nombre, el correo, el número o las observaciones.',
  pt: 'Tente parte do nome, do e-mail, do número ou das observações.',
  de: 'Versuche es mit einem Teil von Name, Adresse, Nummer oder Anmerkung.',
})
