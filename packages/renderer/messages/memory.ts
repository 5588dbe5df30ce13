import { message } from './message'

export const memoryExplanation = message({
  en: 'The AI reads what you add here whenever it answers.',
  'zh-CN': 'AI 每次回答时，都会参考你在这里添加的内容。',
  'zh-TW': 'AI 每次回答時，都會參考你在這裡新增的內容。',
  ja: 'ここに追加したことを、AIは回答のたびに参考にします。',
  fr: 'L’IA tient compte de ce que vous ajoutez ici chaque fois qu’elle répond.',
  es: 'La IA tiene en cuenta lo que añades aquí cada vez que responde.',
  pt: 'A IA leva em conta o que você adiciona aqui sempre que responde.',
  de: 'Die KI berücksichtigt bei jeder Antwort, was du hier hinzufügst.',
})

export const memorySwitch = message({
  en: 'Use memory',
  'zh-CN': '使用记忆',
  'zh-TW': '使用記憶',
  ja: '記憶を使う',
  fr: 'Utiliser la mémoire',
  es: 'Usar la memoria',
  pt: 'Usar a memória',
  de: 'Gedächtnis verwenden',
})

export const memorySwitchDescription = message({
  en: 'While this is off, the AI reads no memories. The list is kept.',
  'zh-CN': '关闭后，AI 不读取记忆，列表会保留。',
  'zh-TW': '關閉後，AI 不讀取記憶，清單會保留。',
  ja: 'オフの間、AIは記憶を読みません。一覧は残ります。',
  fr: 'Sans elle, l’IA ne lit aucun souvenir. La liste est conservée.',
  es: 'Si la desactivas, la IA no lee los recuerdos. La lista se conserva.',
  pt: 'Com ela desativada, a IA não lê as memórias. A lista é mantida.',
  de: 'Solange es aus ist, liest die KI nichts davon. Die Liste bleibt erhalten.',
})

export const memoryList = message({
  en: 'Memories',
  'zh-CN': '记忆',
  'zh-TW': '記憶',
  ja: '記憶',
  fr: 'Souvenirs',
  es: 'Recuerdos',
  pt: 'Memórias',
  de: 'Einträge',
})

export const memorySearch = message({
  en: 'Search memories',
  'zh-CN': '搜索记忆',
  'zh-TW': '搜尋記憶',
  ja: '記憶を検索',
  fr: 'Rechercher un souvenir',
  es: 'Buscar recuerdos',
  pt: 'Buscar memórias',
  de: 'Einträge suchen',
})

export const memoryAdd = message({
  en: 'Add memory',
  'zh-CN': '添加记忆',
  'zh-TW': '新增記憶',
  ja: '記憶を追加',
  fr: 'Ajouter un souvenir',
  es: 'Añadir recuerdo',
  pt: 'Adicionar memória',
  de: 'Eintrag hinzufügen',
})

export const memoryEdit = message({
  en: 'Edit memory',
  'zh-CN': '编辑记忆',
  'zh-TW': '編輯記憶',
  ja: '記憶を編集',
  fr: 'Modifier le souvenir',
  es: 'Editar recuerdo',
  pt: 'Editar memória',
  de: 'Eintrag bearbeiten',
})

export const memoryDelete = message({
  en: 'Delete memory',
  'zh-CN': '删除记忆',
  'zh-TW': '刪除記憶',
  ja: '記憶を削除',
  fr: 'Supprimer le souvenir',
  es: 'Eliminar recuerdo',
  pt: 'Excluir memória',
  de: 'Eintrag löschen',
})

export const memoryDeleteTitle = message({
  en: 'Delete this memory?',
  'zh-CN': '删除这条记忆？',
  'zh-TW': '要刪除這則記憶嗎？',
  ja: 'この記憶を削除しますか？',
  fr: 'Supprimer ce souvenir ?',
  es: '¿Eliminar este recuerdo?',
  pt: 'Excluir esta memória?',
  de: 'Diesen Eintrag löschen?',
})

export const memoryDeleteDescription = message({
  en: 'The AI will no longer remember this.',
  'zh-CN': 'AI 将不再记得这条内容。',
  'zh-TW': 'AI 將不再記得這則內容。',
  ja: 'AIはこの内容を忘れます。',
  fr: 'L’IA ne s’en souviendra plus.',
  es: 'La IA dejará de recordarlo.',
  pt: 'A IA não vai mais se lembrar disso.',
  de: 'Die KI vergisst, was darin steht.',
})

export const memoryMore = message({
  en: 'More actions',
  'zh-CN': '更多操作',
  'zh-TW': '更多操作',
  ja: 'その他の操作',
  fr: 'Autres actions',
  es: 'Más acciones',
  pt: 'Mais ações',
  de: 'Weitere Aktionen',
})

export const memoryClear = message({
  en: 'Delete all memories',
  'zh-CN': '删除全部记忆',
  'zh-TW': '刪除所有記憶',
  ja: 'すべての記憶を削除',
  fr: 'Tout supprimer',
  es: 'Eliminar todos los recuerdos',
  pt: 'Excluir todas as memórias',
  de: 'Alle Einträge löschen',
})

export const memoryClearTitle = message({
  en: 'Delete all memories?',
  'zh-CN': '删除全部记忆？',
  'zh-TW': '要刪除所有記憶嗎？',
  ja: 'すべての記憶を削除しますか？',
  fr: 'Supprimer tous les souvenirs ?',
  es: '¿Eliminar todos los recuerdos?',
  pt: 'Excluir todas as memórias?',
  de: 'Alle Einträge löschen?',
})

export const memoryClearDescription = message({
  en: 'The AI forgets everything it has remembered about you. This cannot be undone.',
  'zh-CN': 'AI 会忘记关于你的一切，且无法撤销。',
  'zh-TW': 'AI 會忘記關於你的一切，而且無法復原。',
  ja: 'AIは覚えた内容をすべて忘れます。この操作は取り消せません。',
  fr: 'L’IA oublie tout ce qu’elle a retenu sur vous. C’est irréversible.',
  es: 'La IA olvida todo lo que recordaba de ti. No se puede deshacer.',
  pt: 'A IA esquece tudo o que lembrava sobre você. Não dá para desfazer.',
  de: 'Die KI vergisst alles, was sie sich über dich gemerkt hat. Das lässt sich nicht rückgängig machen.',
})

export const memoryNoMatch = message({
  en: 'No matching memory',
  'zh-CN': '没有匹配的记忆',
  'zh-TW': '沒有相符的記憶',
  ja: '一致する記憶はありません',
  fr: 'Aucun souvenir correspondant',
  es: 'Ningún recuerdo coincide',
  pt: 'Nenhuma memória encontrada',
  de: 'Kein passender Eintrag',
})

export const memoryEmpty = message({
  en: 'Nothing remembered yet',
  'zh-CN': '暂无记忆',
  'zh-TW': '還沒有記憶',
  ja: 'まだ記憶はありません',
  fr: 'Rien en mémoire pour l’instant',
  es: 'Aún no hay recuerdos',
  pt: 'Nada na memória ainda',
  de: 'Noch nichts gemerkt',
})

export const memoryEmptyHint = message({
  en: 'Add what the AI should know about you, such as “I eat no meat”.',
  'zh-CN': '添加 AI 应该了解的事，比如「我不吃肉」。',
  'zh-TW': '新增 AI 應該了解的事，例如「我不吃肉」。',
  ja: 'AIに知っておいてほしいことを追加します。例：「肉は食べません」',
  fr: 'Ajoutez ce que l’IA doit savoir de vous, par exemple «\u00a0Je ne mange pas de viande\u00a0».',
  es: 'Añade lo que la IA deba saber de ti, por ejemplo: “No como carne”.',
  pt: 'Adicione o que a IA deve saber sobre você, por exemplo: “Não como carne”.',
  de: 'Füge hinzu, was die KI über dich wissen soll, zum Beispiel „Ich esse kein Fleisch“.',
})

export const memoryCreated = message<{ date: string }>({
  en: ({ date }) => `Added ${date}`,
  'zh-CN': ({ date }) => `添加于 ${date}`,
  'zh-TW': ({ date }) => `新增於 ${date}`,
  ja: ({ date }) => `${date}に追加`,
  fr: ({ date }) => `Ajouté le ${date}`,
  es: ({ date }) => `Añadido: ${date}`,
  pt: ({ date }) => `Adicionada em ${date}`,
  de: ({ date }) => `Hinzugefügt: ${date}`,
})

export const memoryPlaceholder = message({
  en: 'What should the AI remember?',
  'zh-CN': '希望 AI 记住什么？',
  'zh-TW': '希望 AI 記住什麼？',
  ja: 'AIに覚えてほしいこと',
  fr: 'Que doit retenir l’IA ?',
  es: '¿Qué debe recordar la IA?',
  pt: 'O que a IA deve lembrar?',
  de: 'Was soll sich die KI merken?',
})

export const memoryDeleted = message({
  en: 'Memory deleted',
  'zh-CN': '记忆已删除',
  'zh-TW': '已刪除記憶',
  ja: '記憶を削除しました',
  fr: 'Souvenir supprimé',
  es: 'Recuerdo eliminado',
  pt: 'Memória excluída',
  de: 'Eintrag gelöscht',
})

export const memorySaved = message({
  en: 'Memory saved',
  'zh-CN': '记忆已保存',
  'zh-TW': '已儲存記憶',
  ja: '記憶を保存しました',
  fr: 'Souvenir sauvegardé',
  es: 'Recuerdo guardado',
  pt: 'Memória salva',
  de: 'Eintrag gespeichert',
})
