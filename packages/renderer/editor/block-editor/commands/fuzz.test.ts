import { Editor } from '@tiptap/core'
import { NodeSelection, TextSelection, AllSelection } from '@tiptap/pm/state'
import { writeFileSync } from 'node:fs'
import { test } from 'vitest'
import { createMemoEditorExtensions } from '../../extensions/memo-editor-extensions'
import { readMemo } from '../../memo-markdown/read-memo'
import { writeMemo } from '../../memo-markdown/write-memo'
import * as c from './block-controls'
import { TURN_INTO_CONTROLS } from './turn-into'
import { lineMenuSections } from '../table/table-menu-sections'
import { moveRowColumnTo } from '../table/table-commands'
import { commandControl } from './editor-control'
const MD = ['# w1 $w2$','w3 **w4**  \nw5 $w6$ [![w7](https://a.b/c.png)](https://a.b) EMO w8','- w9\n  - w10\n\n    ```\n    w11\n      w12\n    ```\n- w13\n\n  ![w14](https://a.b/d.png)','- [x] w15\n  - [ ] w16\n- [ ] w17','> w18\n>\n> 1. w19\n> 2. w20\n>\n> | w40 |\n> | --- |\n> | w41 |\n>\n> $$\n> w21\n> $$','| w22 | w23 |\n| :-: | --: |\n| w24<br>w25 | `w26\\|w42` |\n| w27 $w28$ | w29 |','```js\nw30\n\n  # w31 | <b>\n```','---','![w32](https://a.b/e.png)','$$\nw33\n$$','w34']
const words=(j:any)=>(JSON.stringify(j).match(/w\d+|🎉/g)??[])
const chars=(d:any)=>d.textBetween(0,d.content.size,'',(n:any)=>n.attrs.emoji??n.attrs.latex??n.attrs.src??'').replace(/\s/g,'')
test('fuzz',()=>{
 const json=JSON.parse(JSON.stringify(readMemo(MD.join('\n\n'))).replace('{"type":"text","text":" EMO w8"}','{"type":"emoji","attrs":{"name":"t","emoji":"🎉"}},{"type":"text","text":" w8"}'))
 const e=new Editor({element:null,extensions:createMemoEditorExtensions(),content:json})
 const s0=e.state, doc=s0.doc, all=words(doc.toJSON())
 const ps:number[]=[]; const sels:any[]=[new AllSelection(doc)]
 doc.descendants((n,p)=>{ if(n.isTextblock){ps.push(p+2)}; if((n.isTextblock||n.isAtom)&&!n.isText&&NodeSelection.isSelectable(n)) sels.push(NodeSelection.create(doc,p))})
 ps.forEach((a,i)=>{sels.push(TextSelection.create(doc,a,a+1)); for(const k of [1,2,4,9]) if(ps[i+k]) sels.push(TextSelection.create(doc,a,ps[i+k]))})
 const out=new Map<string,string[]>(); let n=0
 const rep=(k:string,v:string)=>out.set(k,[...(out.get(k)??[]),v])
 const go=(sel:any,ctl:any)=>{ e.view.updateState(s0.apply(s0.tr.setSelection(sel))); const at=`${sel.toJSON().type}:${sel.$from.parent.textContent.slice(0,8)}..${sel.$to.parent.textContent.slice(0,8)}${sel.node?.textContent.slice(0,8)??''}`
  try{ if(!ctl.canRun(e))return; ctl.run(e); n++; e.state.doc.check()
  const md=writeMemo(e.state.doc.toJSON()); const back=e.schema.nodeFromJSON(readMemo(md)); const w=words(back.toJSON())
  const lost=all.filter(x=>!w.includes(x)); if(lost.length&&!/Delete|Clear (row|col)/.test(ctl.label())) rep(ctl.label()+' LOST',at+' '+lost)
  if(chars(back)!==chars(e.state.doc)) rep(ctl.label()+' RELOAD',at)
  const shape=(d:any)=>{const r:string[]=[];d.descendants((x:any)=>{if(x.isBlock&&x.textContent)r.push(x.type.name)});return r.join()}
  if(shape(back)!==shape(e.state.doc)) rep(ctl.label()+' SHAPE',at)
  if(/Move|move/.test(ctl.label())&&!md.includes(':-:')) rep(ctl.label()+' ALIGN',at)
  }catch(x){rep(ctl.label()+' THROW',at+String(x).slice(0,90))}}
 for(const sel of sels) for(const ctl of [...TURN_INTO_CONTROLS,c.bold,c.code,c.underline,c.indent,c.outdent,c.moveUp,c.moveDown,c.resetFormatting,c.slashTrigger,c.emojiTrigger,c.duplicate,c.remove]) go(sel,ctl)
 doc.descendants((x,tablePos)=>{if(x.type.name==='table')for(const orientation of ['row','column'] as const)for(const index of [0,1,2]){const line={tablePos,orientation,index}; for(const ctl of [...lineMenuSections(e.schema,line).flat(),...[0,1,2].map(t=>commandControl(()=>'move'+t,c.bold.Icon,moveRowColumnTo(line,t)))]) go(sels[1],ctl)}})
 writeFileSync('/tmp/team/review-blocks/fuzz.txt',`${n} runs ${all.length} ${all.includes('🎉')}\n`+[...out].map(([k,v])=>`${k} (${v.length}): ${v.slice(0,5).join(' | ')}`).join('\n'))
},200000)
