/*
 * Builds the texts for a board of notes and its cards, each as a message with one wording per
 * locale. They cover card states, controls for the list, pairs of title and message for empty
 * views, and failure notices. Common words are re-exported under local names, so their wording is
 * changed in common-words and not here. Nothing in this code picks a locale or decides when a text
 * appears.
 */
import { RECORDING_NAMES } from '#shared/note-domain/recording-name'
import { message } from './message'

export {
  commonRecording as cardRecording,
  commonToday as boardsToday,
  commonTranscribing as cardTranscribing,
  commonYesterday as boardsYesterday,
} from './common-words'

/**
 * The wording speaks of missing text, not of a missing summary, so it fits a note whose body is
 * empty. "Yet" leaves room for text that arrives later.
 */
export const cardNoSummary = message({
  en: 'No text yet',
  'zh-CN': '还没有内容',
  'zh-TW': '還沒有內容',
  ja: '本文はまだありません',
  fr: 'Pas encore de texte',
  es: 'Aún no hay texto',
  pt: 'Ainda sem texto',
  de: 'Noch kein Text',
})

/**
 * Speaks of a wait, so it fits before transcription starts and not while it runs; cardTranscribing
 * is a separate export.
 */
export const cardPendingTranscription = message({
  en: 'Waiting to be transcribed',
  'zh-CN': '等待转写',
  'zh-TW': '等待轉錄',
  ja: '文字起こし待ち',
  fr: 'En attente de transcription',
  es: 'Pendiente de transcripción',
  pt: 'Aguardando transcrição',
  de: 'Wartet auf die Transkription',
})

/**
 * The wordings come from the shared recording names, so a change to them is made in that table and
 * reaches its other users too. The type argument makes callers pass duration as a string, so a
 * number of seconds has to be formatted before the call.
 */
export const cardRecordingTitle = message<{ duration: string }>(RECORDING_NAMES)

/**
 * Singular, for one card: the French, Spanish and Portuguese forms are feminine singular to agree
 * with their word for a note. boardsPinnedGroup has the same English but plural forms in these
 * languages, so the two can't be merged.
 */
export const cardPinned = message({
  en: 'Pinned',
  'zh-CN': '已置顶',
  'zh-TW': '已釘選',
  ja: 'ピン留め済み',
  fr: 'Épinglée',
  es: 'Fijada',
  pt: 'Fixada',
  de: 'Angeheftet',
})

/**
 * Agrees with a single note in the same way as cardPinned, so it does not suit a count of several
 * selected notes.
 */
export const cardSelected = message({
  en: 'Selected',
  'zh-CN': '已选择',
  'zh-TW': '已選擇',
  ja: '選択中',
  fr: 'Sélectionnée',
  es: 'Seleccionada',
  pt: 'Selecionada',
  de: 'Ausgewählt',
})

/**
 * Heads a group of notes, hence the plurals Épinglées, Fijadas and Fixadas.
 */
export const boardsPinnedGroup = message({
  en: 'Pinned',
  'zh-CN': '置顶',
  'zh-TW': '已釘選',
  ja: 'ピン留め',
  fr: 'Épinglées',
  es: 'Fijadas',
  pt: 'Fixadas',
  de: 'Angeheftet',
})

/**
 * Names the action a press will perform, not the present state, so it belongs to a hidden list and
 * boardsHideList to a visible one.
 */
export const boardsShowList = message({
  en: 'Show list',
  'zh-CN': '显示列表',
  'zh-TW': '顯示清單',
  ja: 'リストを表示',
  fr: 'Afficher la liste',
  es: 'Mostrar lista',
  pt: 'Mostrar lista',
  de: 'Liste einblenden',
})

export const boardsHideList = message({
  en: 'Hide list',
  'zh-CN': '隐藏列表',
  'zh-TW': '隱藏清單',
  ja: 'リストを隠す',
  fr: 'Masquer la liste',
  es: 'Ocultar lista',
  pt: 'Ocultar lista',
  de: 'Liste ausblenden',
})

/**
 * Several translations say width outright (宽度, 幅, ancho, Breite), so the text fits a horizontal
 * resize only, even though the English leaves the direction open.
 */
export const boardsResizeList = message({
  en: 'Resize list',
  'zh-CN': '调整列表宽度',
  'zh-TW': '調整清單寬度',
  ja: 'リストの幅を変更',
  fr: 'Redimensionner la liste',
  es: 'Cambiar el ancho de la lista',
  pt: 'Redimensionar lista',
  de: 'Breite der Liste ändern',
})

export const boardsSelectNote = message({
  en: 'Select a note to read it here.',
  'zh-CN': '选择一条笔记，即可在这里查看。',
  'zh-TW': '選擇一則筆記，即可在這裡查看。',
  ja: 'ノートを選ぶと、ここに表示されます。',
  fr: 'Sélectionnez une note pour la lire ici.',
  es: 'Selecciona una nota para leerla aquí.',
  pt: 'Selecione uma nota para ler aqui.',
  de: 'Wähle eine Notiz aus, um sie hier zu lesen.',
})

/**
 * Title and message form a pair for a board without notes. The views below have their own pairs,
 * because what would fill the view differs for each.
 */
export const boardsEmptyTitle = message({
  en: 'Nothing here yet',
  'zh-CN': '还没有笔记',
  'zh-TW': '還沒有筆記',
  ja: 'まだ何もありません',
  fr: 'Rien pour l’instant',
  es: 'Aún no hay nada',
  pt: 'Nada por aqui ainda',
  de: 'Noch nichts da',
})

export const boardsEmptyMessage = message({
  en: 'Notes you write or speak appear on this board.',
  'zh-CN': '写下或说出的笔记会显示在这里。',
  'zh-TW': '寫下或說出的筆記會顯示在這裡。',
  ja: '書いたノートや話したノートがここに並びます。',
  fr: 'Les notes que vous écrivez ou dictez apparaissent ici.',
  es: 'Las notas que escribas o dictes aparecen aquí.',
  pt: 'As notas que você escreve ou dita aparecem aqui.',
  de: 'Notizen, die du schreibst oder sprichst, erscheinen hier.',
})

export const boardsEmptyTrashTitle = message({
  en: 'The trash is empty',
  'zh-CN': '回收站是空的',
  'zh-TW': '垃圾桶是空的',
  ja: 'ゴミ箱は空です',
  fr: 'La corbeille est vide',
  es: 'La papelera está vacía',
  pt: 'A lixeira está vazia',
  de: 'Der Papierkorb ist leer',
})

/**
 * Promises that deleted notes stay until the user empties the trash. A timed clean-up would make
 * this untrue in all eight languages, so text and retention rule have to change together.
 */
export const boardsEmptyTrashMessage = message({
  en: 'Notes you delete stay here until you empty the trash.',
  'zh-CN': '删除的笔记会留在这里，直到清空回收站。',
  'zh-TW': '刪除的筆記會留在這裡，直到清空垃圾桶。',
  ja: '削除したノートは、ゴミ箱を空にするまでここに残ります。',
  fr: 'Les notes supprimées restent ici jusqu’à ce que vous vidiez la corbeille.',
  es: 'Las notas que elimines se quedan aquí hasta que vacíes la papelera.',
  pt: 'As notas excluídas ficam aqui até você esvaziar a lixeira.',
  de: 'Gelöschte Notizen bleiben hier, bis du den Papierkorb leerst.',
})

export const boardsEmptyArchiveTitle = message({
  en: 'Nothing is archived',
  'zh-CN': '没有归档的笔记',
  'zh-TW': '沒有封存的筆記',
  ja: 'アーカイブは空です',
  fr: 'Aucune note archivée',
  es: 'No hay nada archivado',
  pt: 'Nada arquivado',
  de: 'Nichts archiviert',
})

export const boardsEmptyArchiveMessage = message({
  en: 'Archived notes appear here.',
  'zh-CN': '已归档的笔记会显示在这里。',
  'zh-TW': '已封存的筆記會顯示在這裡。',
  ja: 'アーカイブ済みのノートがここに表示されます。',
  fr: 'Les notes archivées apparaissent ici.',
  es: 'Las notas archivadas aparecen aquí.',
  pt: 'As notas arquivadas aparecem aqui.',
  de: 'Archivierte Notizen erscheinen hier.',
})

/**
 * Being empty is the good outcome here, so the title states a success where the other empty views
 * state a lack.
 */
export const boardsEmptyUnfiledTitle = message({
  en: 'Everything is filed',
  'zh-CN': '都已分类',
  'zh-TW': '都已分類',
  ja: 'すべて分類済みです',
  fr: 'Tout est classé',
  es: 'Todo está en su carpeta',
  pt: 'Tudo organizado',
  de: 'Alles einsortiert',
})

export const boardsEmptyUnfiledMessage = message({
  en: 'Notes without a folder appear here.',
  'zh-CN': '没有放入文件夹的笔记会显示在这里。',
  'zh-TW': '沒有放入資料夾的筆記會顯示在這裡。',
  ja: 'フォルダに入っていないノートがここに表示されます。',
  fr: 'Les notes sans dossier apparaissent ici.',
  es: 'Las notas sin carpeta aparecen aquí.',
  pt: 'As notas sem pasta aparecem aqui.',
  de: 'Notizen ohne Ordner erscheinen hier.',
})

export const boardsEmptyFolderTitle = message({
  en: 'This folder is empty',
  'zh-CN': '这个文件夹是空的',
  'zh-TW': '這個資料夾是空的',
  ja: 'このフォルダは空です',
  fr: 'Ce dossier est vide',
  es: 'Esta carpeta está vacía',
  pt: 'Esta pasta está vazia',
  de: 'Dieser Ordner ist leer',
})

export const boardsEmptyFolderMessage = message({
  en: 'Notes you move to this folder appear here.',
  'zh-CN': '移到这个文件夹的笔记会显示在这里。',
  'zh-TW': '移到這個資料夾的筆記會顯示在這裡。',
  ja: 'このフォルダに移動したノートがここに表示されます。',
  fr: 'Les notes déplacées dans ce dossier apparaissent ici.',
  es: 'Las notas que muevas a esta carpeta aparecen aquí.',
  pt: 'As notas movidas para esta pasta aparecem aqui.',
  de: 'Notizen, die du in diesen Ordner verschiebst, erscheinen hier.',
})

export const boardsEmptyTopicTitle = message({
  en: 'No notes on this topic',
  'zh-CN': '这个主题下还没有笔记',
  'zh-TW': '這個主題還沒有筆記',
  ja: 'このトピックのノートはありません',
  fr: 'Aucune note sur ce sujet',
  es: 'No hay notas sobre este tema',
  pt: 'Nenhuma nota neste tópico',
  de: 'Keine Notizen zu diesem Thema',
})

/**
 * "One of its tags" means a single match is enough: for a topic with the tags work and travel, a
 * note tagged only travel belongs here.
 */
export const boardsEmptyTopicMessage = message({
  en: 'Notes with one of its tags appear here.',
  'zh-CN': '带有其中任一标签的笔记会显示在这里。',
  'zh-TW': '帶有其中任一標籤的筆記會顯示在這裡。',
  ja: 'トピックのタグが付いたノートがここに表示されます。',
  fr: 'Les notes portant l’un de ses tags apparaissent ici.',
  es: 'Las notas con alguna de sus etiquetas aparecen aquí.',
  pt: 'As notas com uma das tags dele aparecem aqui.',
  de: 'Notizen mit einem seiner Schlagwörter erscheinen hier.',
})

export const boardsEmptyTagTitle = message({
  en: 'No notes with this tag',
  'zh-CN': '没有带这个标签的笔记',
  'zh-TW': '沒有帶這個標籤的筆記',
  ja: 'このタグのノートはありません',
  fr: 'Aucune note avec ce tag',
  es: 'No hay notas con esta etiqueta',
  pt: 'Nenhuma nota com esta tag',
  de: 'Keine Notizen mit diesem Schlagwort',
})

/**
 * Tags are described as part of the note's own text, so the advice is to write the tag, not to
 * assign it elsewhere.
 */
export const boardsEmptyTagMessage = message({
  en: 'Write the tag in a note, and the note appears here.',
  'zh-CN': '在笔记里写上这个标签，笔记就会显示在这里。',
  'zh-TW': '在筆記裡寫上這個標籤，筆記就會顯示在這裡。',
  ja: 'ノートにこのタグを書くと、ここに表示されます。',
  fr: 'Écrivez ce tag dans une note pour la voir ici.',
  es: 'Escribe la etiqueta en una nota y aparecerá aquí.',
  pt: 'Escreva a tag em uma nota para vê-la aqui.',
  de: 'Schreib das Schlagwort in eine Notiz, dann erscheint sie hier.',
})

export const boardsLoadFailedTitle = message({
  en: 'The board did not load',
  'zh-CN': '无法加载看板',
  'zh-TW': '無法載入看板',
  ja: 'ボードを読み込めませんでした',
  fr: 'Le tableau de notes ne s’est pas chargé',
  es: 'No se pudo cargar el tablero',
  pt: 'O quadro não carregou',
  de: 'Das Board wurde nicht geladen',
})

/**
 * Reassures first, then names the one thing the reader can check: the failure is about fetching
 * the notes, not about losing them.
 */
export const boardsLoadFailedMessage = message({
  en: 'Your notes are safe. Check the network.',
  'zh-CN': '笔记都还在，请检查网络。',
  'zh-TW': '筆記都還在，請檢查網路。',
  ja: 'ノートは保存されています。ネットワークを確認してください。',
  fr: 'Vos notes sont conservées. Vérifiez le réseau.',
  es: 'Tus notas están a salvo. Revisa la red.',
  pt: 'Suas notas estão salvas. Verifique a rede.',
  de: 'Deine Notizen sind sicher. Prüfe das Netzwerk.',
})

export const boardsAllNotes = message({
  en: 'All notes',
  'zh-CN': '全部笔记',
  'zh-TW': '所有筆記',
  ja: 'すべてのノート',
  fr: 'Toutes les notes',
  es: 'Todas las notas',
  pt: 'Todas as notas',
  de: 'Alle Notizen',
})

/**
 * Unlike a failed load, this assumes a list is still on screen and only warns that it may be old.
 */
export const boardsRefreshFailed = message({
  en: 'This list may be out of date.',
  'zh-CN': '这个列表可能不是最新的。',
  'zh-TW': '這個清單可能不是最新的。',
  ja: 'このリストは最新でない可能性があります。',
  fr: 'Cette liste n’est peut-être pas à jour.',
  es: 'Puede que esta lista no esté al día.',
  pt: 'Esta lista pode estar desatualizada.',
  de: 'Diese Liste ist vielleicht nicht aktuell.',
})

/**
 * Assumes the start of the list is visible and only what follows is absent. The three failures
 * thus keep separate texts: nothing loaded, old content kept, list cut short.
 */
export const boardsLoadMoreFailed = message({
  en: 'The rest of the list did not load.',
  'zh-CN': '列表的其余部分没能加载。',
  'zh-TW': '無法載入清單的其餘部分。',
  ja: 'リストの続きを読み込めませんでした。',
  fr: 'La suite de la liste ne s’est pas chargée.',
  es: 'No se pudo cargar el resto de la lista.',
  pt: 'O resto da lista não carregou.',
  de: 'Der Rest der Liste wurde nicht geladen.',
})
