import { type Editor, mergeAttributes, Node, type NodeViewRenderer } from '@tiptap/core'
import { Image, type ImageOptions } from '@tiptap/extension-image'
import type { Plugin } from '@tiptap/pm/state'
import { pictureRuleVersion } from '#renderer/markdown/pictures/picture-rule'
import { chooseClickedPicture, pictureHtml } from '../picture-html'
import { outsideCells } from './table'

interface ImageStorage {
  /** The files that wait for upload, by the `uploadId` of their node. */
  readonly imageUpload: Map<string, File>
}

declare module '@tiptap/core' {
  interface Storage {
    image: ImageStorage
  }
}

export interface MemoImageOptions {
  imageNodeView?: NodeViewRenderer
  imagePluginFactory?(editor: Editor): Plugin
}

/** Where an image stands, and whether its title shows below it as a caption. Markdown holds only the title. */
const LAYOUT_ATTRIBUTES = {
  'data-align': { default: null },
  showCaption: {
    default: false,
    parseHTML: ({ dataset }: HTMLElement) => dataset.caption !== undefined,
    renderHTML: ({ showCaption }: Record<string, unknown>) => (showCaption ? { 'data-caption': '' } : {}),
  },
}

export function createMemoImageExtension({
  imageNodeView,
  imagePluginFactory,
  extendedFormat = false,
}: MemoImageOptions & { extendedFormat?: boolean }) {
  return Image.extend<ImageOptions, ImageStorage>({
    addStorage: () => ({ imageUpload: new Map() }),
    addNodeView: () => imageNodeView ?? null,

    addAttributes() {
      return {
        ...this.parent?.(),
        uploadId: { default: null, rendered: false, parseHTML: () => null },
        ...(extendedFormat && LAYOUT_ATTRIBUTES),
      }
    },

    addInputRules() {
      return outsideCells(this.editor, this.parent?.())
    },

    addProseMirrorPlugins() {
      return imagePluginFactory ? [imagePluginFactory(this.editor)] : []
    },
  }).configure({ allowBase64: true })
}

const createInlineImageView: NodeViewRenderer = ({ node }) => {
  const dom = document.createElement('span')
  const draw = () => {
    dom.innerHTML = pictureHtml(node.attrs, 'inline-image')
  }
  draw()
  dom.addEventListener('click', ({ target }) => target instanceof Element && chooseClickedPicture(target))
  return { dom, destroy: pictureRuleVersion.subscribe(draw), ignoreMutation: () => true }
}

/** An image where a block cannot stand: in a link, a heading or a cell. Only text written elsewhere brings one. */
export const InlineImage = Node.create({
  name: 'inlineImage',
  group: 'inline',
  inline: true,
  atom: true,
  addAttributes: () => ({ src: { default: null }, alt: { default: null }, title: { default: null } }),
  parseHTML: () => [{ tag: 'img.inline-image[src]', priority: 60 }],
  renderHTML: ({ HTMLAttributes }) => ['img', mergeAttributes(HTMLAttributes, { class: 'inline-image' })],
  addNodeView: () => createInlineImageView,
})
