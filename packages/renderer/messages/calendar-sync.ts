/*
 * Supplies the texts that follow a calendar change on its way to a provider: pending, done, slow,
 * partly applied or refused, and then those for dropping a change that did not go through. Most
 * take the provider's display name, and the two about adding an event also take its title. Each
 * outcome text tells the reader what state the change or event is in now, so a caller that picks
 * the wrong one states something untrue. No status is tracked here; the caller has to know it.
 */
import { message } from './message'

export { commonCheckAgain as calendarCheckAgain } from './common-words'

/**
 * The quotation marks belong to the template and differ by language: “ ” in English, « » in
 * French, „ “ in German and 「 」 in Chinese and Japanese. Pass the title without quotes, or it
 * appears quoted twice. An empty title leaves an empty pair of quotes, so any placeholder has to
 * be chosen before the call.
 */
export const calendarCreatePending = message<{ title: string; provider: string }>({
  en: ({ title, provider }) => `Adding “${title}” to ${provider}…`,
  'zh-CN': ({ title, provider }) => `正在把「${title}」添加到 ${provider}…`,
  'zh-TW': ({ title, provider }) => `正在將「${title}」新增到 ${provider}…`,
  ja: ({ title, provider }) => `「${title}」を${provider}に追加中…`,
  fr: ({ title, provider }) => `Ajout de « ${title} » dans ${provider}…`,
  es: ({ title, provider }) => `Añadiendo “${title}” a ${provider}…`,
  pt: ({ title, provider }) => `Adicionando “${title}” ao ${provider}…`,
  de: ({ title, provider }) => `„${title}“ wird in ${provider} eingetragen…`,
})

/**
 * Follows calendarCreatePending once the event has been added. German moves from "wird
 * eingetragen", an ongoing process, to "steht in", a lasting result, so the two texts can't share
 * a template.
 */
export const calendarCreatedIn = message<{ title: string; provider: string }>({
  en: ({ title, provider }) => `Added “${title}” to ${provider}`,
  'zh-CN': ({ title, provider }) => `已把「${title}」添加到 ${provider}`,
  'zh-TW': ({ title, provider }) => `已將「${title}」新增到 ${provider}`,
  ja: ({ title, provider }) => `「${title}」を${provider}に追加しました`,
  fr: ({ title, provider }) => `« ${title} » ajouté dans ${provider}`,
  es: ({ title, provider }) => `“${title}” añadido a ${provider}`,
  pt: ({ title, provider }) => `“${title}” adicionado ao ${provider}`,
  de: ({ title, provider }) => `„${title}“ steht in ${provider}`,
})

/**
 * Ends in an ellipsis because the work is still going on; calendarUpdatedIn is the finished form
 * without it. Neither takes a title, unlike the pair for adding an event.
 */
export const calendarUpdatePending = message<{ provider: string }>({
  en: ({ provider }) => `Saving in ${provider}…`,
  'zh-CN': ({ provider }) => `正在保存到 ${provider}…`,
  'zh-TW': ({ provider }) => `正在儲存到 ${provider}…`,
  ja: ({ provider }) => `${provider}に保存中…`,
  fr: ({ provider }) => `Sauvegarde dans ${provider}…`,
  es: ({ provider }) => `Guardando en ${provider}…`,
  pt: ({ provider }) => `Salvando no ${provider}…`,
  de: ({ provider }) => `Wird in ${provider} gespeichert…`,
})

export const calendarUpdatedIn = message<{ provider: string }>({
  en: ({ provider }) => `Saved in ${provider}`,
  'zh-CN': ({ provider }) => `已保存到 ${provider}`,
  'zh-TW': ({ provider }) => `已儲存到 ${provider}`,
  ja: ({ provider }) => `${provider}に保存しました`,
  fr: ({ provider }) => `Sauvegardé dans ${provider}`,
  es: ({ provider }) => `Guardado en ${provider}`,
  pt: ({ provider }) => `Salvo no ${provider}`,
  de: ({ provider }) => `In ${provider} gespeichert`,
})

/**
 * Says the event is gone at the provider, so it is right only after the deletion has gone through
 * there and not when it is merely requested.
 */
export const calendarDeletedIn = message<{ provider: string }>({
  en: ({ provider }) => `Deleted from ${provider}`,
  'zh-CN': ({ provider }) => `已从 ${provider} 删除`,
  'zh-TW': ({ provider }) => `已從 ${provider} 刪除`,
  ja: ({ provider }) => `${provider}から削除しました`,
  fr: ({ provider }) => `Supprimé de ${provider}`,
  es: ({ provider }) => `Eliminado de ${provider}`,
  pt: ({ provider }) => `Excluído do ${provider}`,
  de: ({ provider }) => `Aus ${provider} gelöscht`,
})

/**
 * The outcome is still open: this reports neither success nor failure. It also promises further
 * checks, so it fits only while something goes on asking the provider. The Chinese and Japanese
 * wordings say that checking continues without naming the app.
 */
export const calendarSyncSlow = message<{ provider: string }>({
  en: ({ provider }) => `${provider} has not confirmed the change yet. tessaLoom keeps checking.`,
  'zh-CN': ({ provider }) => `${provider} 还没有确认这次更改，稍后会自动再次检查。`,
  'zh-TW': ({ provider }) => `${provider} 尚未確認這次變更，稍後會自動再次檢查。`,
  ja: ({ provider }) => `${provider}からまだ応答がありません。引き続き確認します。`,
  fr: ({ provider }) => `${provider} n’a pas encore confirmé la modification. tessaLoom continue de vérifier.`,
  es: ({ provider }) => `${provider} aún no ha confirmado el cambio. tessaLoom sigue comprobándolo.`,
  pt: ({ provider }) => `O ${provider} ainda não confirmou a alteração. O tessaLoom continua verificando.`,
  de: ({ provider }) => `${provider} hat die Änderung noch nicht bestätigt. tessaLoom fragt weiter nach.`,
})

/**
 * States the mixed result and offers no next step. calendarSyncNeedsRepair also describes an
 * incomplete change, but tells the reader what to do about it.
 */
export const calendarSyncPartial = message<{ provider: string }>({
  en: ({ provider }) => `Only part of the change reached ${provider}.`,
  'zh-CN': ({ provider }) => `只有一部分更改同步到了 ${provider}。`,
  'zh-TW': ({ provider }) => `只有部分變更送達 ${provider}。`,
  ja: ({ provider }) => `変更の一部だけが${provider}に反映されました。`,
  fr: ({ provider }) => `Seule une partie de la modification est arrivée dans ${provider}.`,
  es: ({ provider }) => `Solo una parte del cambio llegó a ${provider}.`,
  pt: ({ provider }) => `Só parte da alteração chegou ao ${provider}.`,
  de: ({ provider }) => `Nur ein Teil der Änderung ist bei ${provider} angekommen.`,
})

/**
 * For a change to an event that already exists. It promises that the event is as it was, so it
 * must not be used when part of the change has been applied; that case has calendarSyncPartial.
 */
export const calendarSyncRefused = message<{ provider: string }>({
  en: ({ provider }) => `${provider} did not accept the change. The event is unchanged.`,
  'zh-CN': ({ provider }) => `${provider} 没有接受这次更改，日程保持原样。`,
  'zh-TW': ({ provider }) => `${provider} 沒有接受這次變更，行程維持原樣。`,
  ja: ({ provider }) => `${provider}が変更を受け付けませんでした。予定は元のままです。`,
  fr: ({ provider }) => `${provider} a refusé la modification. L’événement est resté comme avant.`,
  es: ({ provider }) => `${provider} no aceptó el cambio. El evento sigue como estaba.`,
  pt: ({ provider }) => `O ${provider} não aceitou a alteração. O evento continua como estava.`,
  de: ({ provider }) => `${provider} hat die Änderung abgelehnt. Der Termin ist wie zuvor.`,
})

/**
 * For a new event there is no earlier state to return to, so the text speaks of what the user
 * typed instead. The caller has to keep that input for the promise to hold.
 */
export const calendarSyncEventRefused = message<{ provider: string }>({
  en: ({ provider }) => `${provider} did not accept the new event. Your text is kept.`,
  'zh-CN': ({ provider }) => `${provider} 没有接受新日程，你写的内容还在。`,
  'zh-TW': ({ provider }) => `${provider} 沒有接受新行程，你寫的內容還在。`,
  ja: ({ provider }) => `${provider}が新しい予定を受け付けませんでした。入力した内容は残っています。`,
  fr: ({ provider }) => `${provider} a refusé le nouvel événement. Votre texte est conservé.`,
  es: ({ provider }) => `${provider} no aceptó el evento nuevo. Tu texto se conserva.`,
  pt: ({ provider }) => `O ${provider} não aceitou o novo evento. Seu texto foi mantido.`,
  de: ({ provider }) => `${provider} hat den neuen Termin abgelehnt. Dein Text ist noch da.`,
})

/**
 * Sends the reader to the event itself, so the means of repair has to be found there once it is
 * open.
 */
export const calendarSyncNeedsRepair = message<{ provider: string }>({
  en: ({ provider }) => `The change did not fully reach ${provider}. Open the event to repair it.`,
  'zh-CN': ({ provider }) => `更改没有完全同步到 ${provider}。打开日程即可修复。`,
  'zh-TW': ({ provider }) => `變更沒有完全送達 ${provider}。開啟行程即可修復。`,
  ja: ({ provider }) => `変更が${provider}に完全には反映されていません。予定を開いて修復してください。`,
  fr: ({ provider }) =>
    `La modification n’est pas entièrement arrivée dans ${provider}. Ouvrez l’événement pour la réparer.`,
  es: ({ provider }) => `El cambio no llegó del todo a ${provider}. Abre el evento para repararlo.`,
  pt: ({ provider }) => `A alteração não chegou por completo ao ${provider}. Abra o evento para corrigir.`,
  de: ({ provider }) => `Die Änderung ist nicht ganz bei ${provider} angekommen. Öffne den Termin, um das zu beheben.`,
})

/**
 * Despite the name, the text speaks of a last change that was refused, not of a cancelled event.
 * It looks back at an earlier attempt and, unlike calendarSyncRefused, says nothing about the
 * event's present state.
 */
export const calendarFailureCancel = message<{ provider: string }>({
  en: ({ provider }) => `${provider} did not accept the last change.`,
  'zh-CN': ({ provider }) => `${provider} 没有接受上次更改。`,
  'zh-TW': ({ provider }) => `${provider} 沒有接受上次的變更。`,
  ja: ({ provider }) => `${provider}が前回の変更を受け付けませんでした。`,
  fr: ({ provider }) => `${provider} a refusé la dernière modification.`,
  es: ({ provider }) => `${provider} no aceptó el último cambio.`,
  pt: ({ provider }) => `O ${provider} não aceitou a última alteração.`,
  de: ({ provider }) => `${provider} hat die letzte Änderung abgelehnt.`,
})

/**
 * The looking-back form of an incomplete change: "last change" makes sense some time later, when
 * the reader no longer has the edit in mind. It gives no instruction, so any action has to be
 * offered beside it.
 */
export const calendarFailureWrite = message<{ provider: string }>({
  en: ({ provider }) => `The last change did not fully reach ${provider}.`,
  'zh-CN': ({ provider }) => `上次更改没有完全同步到 ${provider}。`,
  'zh-TW': ({ provider }) => `上次的變更沒有完全送達 ${provider}。`,
  ja: ({ provider }) => `前回の変更が${provider}に完全には反映されていません。`,
  fr: ({ provider }) => `La dernière modification n’est pas entièrement arrivée dans ${provider}.`,
  es: ({ provider }) => `El último cambio no llegó del todo a ${provider}.`,
  pt: ({ provider }) => `A última alteração não chegou por completo ao ${provider}.`,
  de: ({ provider }) => `Die letzte Änderung ist nicht ganz bei ${provider} angekommen.`,
})

/**
 * Two changes are involved: an earlier one that is stuck and the present one that was held up by
 * it. Naming the earlier one as the cause tells the reader that repeating the present edit is not
 * what is needed.
 */
export const calendarFailureBlocked = message<{ provider: string }>({
  en: ({ provider }) => `An earlier change is stuck, so ${provider} did not accept this one.`,
  'zh-CN': ({ provider }) => `之前的更改卡住了，所以 ${provider} 没有接受这一次。`,
  'zh-TW': ({ provider }) => `先前的變更卡住了，因此 ${provider} 沒有接受這一次。`,
  ja: ({ provider }) => `以前の変更が止まっているため、${provider}は今回の変更を受け付けていません。`,
  fr: ({ provider }) => `Une modification précédente est bloquée, ${provider} n’a donc pas pris celle-ci.`,
  es: ({ provider }) => `Un cambio anterior está bloqueado, por eso ${provider} no aceptó este.`,
  pt: ({ provider }) => `Uma alteração anterior está travada, por isso o ${provider} não aceitou esta.`,
  de: ({ provider }) => `Eine frühere Änderung hängt fest, deshalb hat ${provider} diese nicht übernommen.`,
})

/**
 * Speaks only of giving the change up and says nothing about parts that have already arrived.
 * Where some of it has, calendarUndoPartialChange is the label that covers taking those back.
 */
export const calendarDiscardChange = message({
  en: 'Discard change',
  'zh-CN': '放弃更改',
  'zh-TW': '捨棄變更',
  ja: '変更を破棄',
  fr: 'Abandonner la modification',
  es: 'Descartar cambio',
  pt: 'Descartar alteração',
  de: 'Änderung verwerfen',
})

/** Also takes back what has reached the provider. */
export const calendarUndoPartialChange = message({
  en: 'Undo change',
  'zh-CN': '撤销更改',
  'zh-TW': '復原變更',
  ja: '変更を取り消す',
  fr: 'Annuler la modification',
  es: 'Deshacer cambio',
  pt: 'Desfazer alteração',
  de: 'Rückgängig machen',
})

/**
 * Reports that the discard itself failed, not the original change, so the stuck change is still
 * there and the reader can try again. The wording follows calendarDiscardChange and uses the same
 * verb in each language, so the two should be edited together.
 */
export const calendarRepairFailed = message({
  en: 'The change could not be discarded. Try again.',
  'zh-CN': '没能放弃更改，请重试。',
  'zh-TW': '無法捨棄變更，請再試一次。',
  ja: '変更を破棄できませんでした。もう一度お試しください。',
  fr: 'La modification n’a pas pu être abandonnée. Réessayez.',
  es: 'No se pudo descartar el cambio. Inténtalo de nuevo.',
  pt: 'Não foi possível descartar a alteração. Tente de novo.',
  de: 'Die Änderung ließ sich nicht verwerfen. Versuche es erneut.',
})
