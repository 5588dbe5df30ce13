import { Extension } from '@tiptap/core'
import { Plugin, PluginKey, type Transaction } from '@tiptap/pm/state'
import type { Mapping } from '@tiptap/pm/transform'

interface Range {
  readonly from: number
  readonly to: number
}

const foreignText = new PluginKey<readonly Range[]>('foreignText')

function isUndo(tr: Transaction): boolean {
  const history: { redo: boolean } | undefined = tr.getMeta('history$')
  return history?.redo === false
}

function mapRange({ from, to }: Range, mapping: Pick<Mapping, 'map'>): Range {
  return { from: mapping.map(from, 1), to: mapping.map(to, -1) }
}

/** Where foreign text is after a change. What the change inserts is foreign, too, or the user's own. */
function followChange(ranges: readonly Range[], { mapping }: Transaction, isForeign: boolean): readonly Range[] {
  return mapping.maps.reduce((before, map) => {
    let after = before.map((range) => mapRange(range, map))
    map.forEach((_from, _to, start, end) => {
      after = after.flatMap(({ from, to }) => [
        { from, to: Math.min(to, start) },
        { from: Math.max(from, end), to },
      ])
      if (isForeign) after.push({ from: start, to: end })
    })
    return after.filter(({ from, to }) => from < to)
  }, ranges)
}

/** An undo deletes what the user has typed, and with it what came from elsewhere in between. This puts that back. */
export const spareForeignText = Extension.create({
  name: 'spareForeignText',

  addProseMirrorPlugins: () => [
    new Plugin<readonly Range[]>({
      key: foreignText,
      state: {
        init: () => [],
        apply: (tr, ranges) =>
          followChange(ranges, tr, tr.getMeta('addToHistory') === false || tr.getMeta(foreignText) === true),
      },
      appendTransaction([undo], before, { tr }) {
        if (undo === undefined || !isUndo(undo)) return null
        for (const range of foreignText.getState(before) ?? []) {
          const { from, to } = mapRange(range, undo.mapping)
          const place = tr.mapping.map(from)
          if (from >= to) tr.replaceRange(place, place, before.doc.slice(range.from, range.to))
        }
        return tr.docChanged ? tr.setMeta(foreignText, true) : null
      },
    }),
  ],
})
