import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { test } from 'vitest'
import { createMemoryJob } from './memory-job.fixture'
import { transcodePcm } from './transcode-pcm'
test('seams', async () => {
  const raw = execFileSync('ffmpeg',['-v','error','-stream_loop','30','-i','/tmp/team/publish/speech.wav','-f','s16le','-'],{maxBuffer:1e9})
  const s = new Int16Array(new Uint8Array(raw).buffer)
  const { job, output } = createMemoryJob(s, 1); await transcodePcm(job)
  writeFileSync('/tmp/team/publish/s.m4a', output.bytes)
  const d = execFileSync('ffmpeg',['-v','error','-i','/tmp/team/publish/s.m4a','-f','s16le','-'],{maxBuffer:1e9})
  const snr = (b) => { let e=0,p=0; for (let i=b*1024;i<(b+1)*1024;i++){p+=s[i]**2;e+=(s[i]-d.readInt16LE(2*i))**2}; return Math.round(10*Math.log10(p/e)) }
  const all = Array.from({length: Math.floor(s.length/1024)}, (_,b)=>snr(b)).sort((a,b)=>a-b)
  console.log('min/p5/median', all[0], all[all.length/20|0], all[all.length>>1])
  for (let k=1024;k<all.length-3;k+=1024) console.log([-3,-2,-1,0,1,2].map(o=>snr(k+o)).join(' '))
})
