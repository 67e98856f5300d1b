import { computed, watch } from 'vue'
import { toast } from '#kit/dialogs.ts'
import { usePage } from '#kit/pages.ts'
import { useEditorPage } from '#pages/editing/use-editor-page.ts'
import { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import { WorkOpener } from '#pages/editing/works/work-opener.ts'
import { isBlankDocument } from '#plc/document.ts'
import type { PlcProgramDocument } from '#plc/types.ts'
import { Choosing } from './commands/choosing.ts'
import { ElementEditing } from './commands/element-editing.ts'
import { RungsAndBranches } from './commands/rungs-and-branches.ts'
import { Texts } from './commands/texts.ts'
import { useDebugging } from './debugging.ts'
import { PlcLine } from './plc-line.ts'
import { OpenProgram } from './program/open-program.ts'
import { draftFormFor, firstProgram, readOpening } from './program/opening.ts'
import { selectedElement } from './program/selected.ts'
import { useSaving } from './saving.ts'
import { Stage } from './stage.ts'

export type PlcEditor = ReturnType<typeof usePlcEditor>

/** The ladder editor behind the page: its parts, joined. */
export function usePlcEditor() {
  const opening = readOpening(usePage().query)
  const { fromHardware, identity } = opening
  const line = new PlcLine()
  const stage = new Stage(line)
  const program = new OpenProgram(line, stage, opening.dialect, (reason, drawing) => keeper.changed(reason, drawing))
  const rungs = new RungsAndBranches(program)
  const editing = new ElementEditing(program, stage)
  const choosing = new Choosing(program, stage, editing.open)
  const texts = new Texts(program)
  const keeper = new WorkKeeper(
    {
      ask: async () => JSON.stringify(program.document),
      isOpen: () => program.isOpen,
      isBlank: () => isBlankDocument(program.document),
    },
    opening.draftKey,
    draftFormFor(opening),
  )
  Object.assign(keeper.identity, identity)

  const opener = new WorkOpener(line, keeper, {
    first: () => firstProgram(opening, keeper),
    async load({ text, restored }) {
      // `firstProgram` has made it fit to be shown. A draft may have been renamed since its work was saved.
      if (!program.isOpen) program.open(named(JSON.parse(text), restored ? '' : keeper.identity.title))
      await line.ask('plc.document.load', { document: program.document, previewMode: !stage.isEditing, fitView: true })
    },
  })
  line.on('plc.slot.clicked', (slot) => {
    if (!stage.isEditing) return
    if (slot.role === 'branchFrom') return rungs.addOutput(slot.rungId, slot.nodeId)
    program.state.slot = slot
    // Beside an element of a group there are two ways to go on; the selection's bar offers them.
    const isBeside = slot.role === 'front' && 'nodeId' in slot
    if (!isBeside) stage.open({ name: slot.role === 'output' ? 'actions' : 'inputs', slot })
  })
  line.on('plc.rungComment.doubleClick', ({ rungId }) => void texts.editRungTitle(rungId))
  line.on('plc.documentTitle.doubleClick', () => void texts.editTitle())
  line.on('plc.documentDescription.doubleClick', () => void texts.editDescription())
  // What is open speaks of the element that was selected.
  watch(
    () => JSON.stringify(program.state.selected),
    () => editing.follow(),
    // At once: what is opened for the new element comes after it.
    { flush: 'sync' },
  )
  // While the program is only shown nothing is selected; then the user goes on where they were.
  let last = program.state.selected
  watch(
    () => stage.isEditing,
    (edits) => {
      if (edits) program.select(last)
      else last = program.state.selected
    },
    { flush: 'sync' },
  )
  // Whoever waits for an answer hears of the failure there.
  line.on('runtime.error', ({ source, requestId, message }) => {
    if (source !== 'runtime.init' && !requestId) toast(message || 'PLC 画布初始化失败')
  })

  const debugging = useDebugging(line, stage, program)
  const { openAgain } = useEditorPage({
    line,
    keeper,
    opener,
    endsOffline: fromHardware,
    endsFirst: () => debugging.stop() || stage.leavePreview(),
    leaveQuestion: '梯形图还未保存，是否直接退出？',
  })

  const loses = () => (opening.handedOver && !keeper.drawing ? undefined : opening.holds)

  return {
    line,
    stage,
    program,
    keeper,
    opener,
    fromHardware,
    rungs,
    editing,
    choosing,
    texts,
    selected: computed(() => selectedElement(program.document, program.state.selected)),
    debugging,
    save: useSaving({ line, stage, program, keeper, plc: fromHardware ? { dialect: opening.dialect, loses } : null }),
    openAgain,
  }
}

/** A saved work's title is its program's name, also where that was changed elsewhere. */
const named = (document: PlcProgramDocument, name: string): PlcProgramDocument =>
  name ? { ...document, metadata: { ...document.metadata, name } } : document
