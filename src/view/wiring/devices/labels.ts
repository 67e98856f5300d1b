/*
 * Builds the two labels that can stand beside or under the devices: free text and a picture. Both
 * clean what was stored before showing it, and both leave pointer hits to the frame, since the
 * words and the image inside can't be hit. The text's frame follows its words, whereas the picture
 * follows its frame.
 */
import { pictureAddress } from '#records/work-pictures.ts'
import { ImageNode, type Size, TextNode } from '#view/canvas/index.ts'
import { type Family, of } from './family.ts'
import { Sprite, type SpriteSetup } from './sprite.ts'
import { storedNumber, storedSize } from './stored.ts'

/** Free text beside the devices. The page edits it; its words, size and colour are stored with it. */
class TextLabel extends Sprite {
  private readonly words = new TextNode({ padding: 4, hittable: false })

  constructor(setup: SpriteSetup) {
    super(setup)
    this.node.add(this.words)
    // The words are a field of this class and so don't exist until super() has returned; onData
    // needs them.
    this.onData()
  }

  /**
   * Writes the cleaned values back into the data, so the text editor gets proper ones too. A size
   * of 1e9 becomes 1000.
   */
  protected override onData() {
    const { data, words } = this
    data.docText = textOf(data.docText)
    data.docFontSize = Math.min(LARGEST_FONT, storedSize(Number(data.docFontSize), 14))
    data.docFill = textOf(data.docFill) || '#9AA5B3'
    words.set({ text: data.docText as string, fontSize: data.docFontSize as number, fill: data.docFill as string })
    // Measured only after the new words are set, or the frame would keep the size of the old ones.
    const { width, height } = words.box()
    this.node.set({ width, height })
  }

  override captionBoxes() {
    return [this.bounds]
  }

  override onDoubleTap() {
    // The cast holds because onData has put a value of the right type in each of the three.
    const { docText, docFontSize, docFill } = this.data as { docText: string; docFontSize: number; docFill: string }
    this.circuit.requestTextInput({
      source: 'TextSprite',
      targetId: this.id,
      text: docText,
      fontSize: docFontSize,
      fill: docFill,
    })
  }

  override freeze() {
    // The words can't be hit anyway, so this takes the whole label out of reach.
    this.node.hittable = false
  }
}

/** In a stranger's work a letter must not cover the whole panel. */
const LARGEST_FONT = 1000
/**
 * Anything but a string becomes empty, which for the colour leads on to the default.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** A picture that lies under the devices and takes any size. */
class ImageLabel extends Sprite {
  override readonly resizing = 'both'
  private readonly image = new ImageNode({ hittable: false })

  constructor(setup: SpriteSetup) {
    super(setup)
    this.node.order = 5
    this.node.add(this.image)
    // Sizes the frame and the image together from what was stored, before the address is set.
    this.resizeTo({ width: sizeOf(setup.saved?.width), height: sizeOf(setup.saved?.height) })
    this.onData()
  }

  protected override onData() {
    this.image.url = pictureAddress(this.data)
  }

  /**
   * Frame and image change together, so the area that can be hit matches the picture.
   */
  override resizeTo(size: Size) {
    this.node.set(size)
    this.image.set(size)
  }

  override freeze() {
    this.node.hittable = false
  }
}

const LARGEST_PICTURE = 10_000
/**
 * Bounds stored sizes only: a stored 16,000 becomes 10,000, but resizeTo itself has no limit.
 */
const sizeOf = (value: unknown) => Math.min(LARGEST_PICTURE, storedNumber(Number(value), 0, 0))

export const labels = {
  TextSprite: of(TextLabel),
  ImageSprite: of(ImageLabel),
} satisfies Family
